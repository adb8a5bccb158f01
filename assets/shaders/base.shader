shader     Vorko/Scene/Base
queue      2000, RenderType Opaque
uses       surface.glsl
