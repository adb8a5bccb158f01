// Where a vertex has its pixel in the pictures of figures that were bent before they are drawn: line by line, or in tiles
// of 4 x 4, so that neighbours lie near each other in both directions.
ivec2 pixelOf(int vertex, int width, bool tiled) {
    if (!tiled) return ivec2(vertex % width, vertex / width);
    int tile = vertex / 16, inTile = vertex % 16, inRow = width / 4;
    return 4 * ivec2(tile % inRow, tile / inRow) + ivec2(inTile % 4, inTile / 4);
}
