/*
 * Works out four ridge lines and a sky gradient once, then answers for each point which colour it
 * has: the front hill, the sun or the air.
 */
import { type Color, color, mix, paint } from './paint';

export const LANDSCAPE = { width: 640, height: 400 };

/** Draws hills under an evening sky. The three colours are used from top to bottom. */
export function drawLandscape(colors: [string, string, string]): Buffer {
  const [sky, hills, ground] = colors.map(color) as [Color, Color, Color];
  const { width, height } = LANDSCAPE;
  // Two entries per pixel allow half steps: x 10.5 reads entry 21.
  const ridges = [0, 1, 2, 3].map((layer) =>
    Float32Array.from({ length: width * 2 }, (_, x) => {
      const wave = Math.sin(x / (310 - layer * 40) + layer * 2.1) + 0.45 * Math.sin(x / (93 + layer * 17) + layer);
      return height * (0.5 + layer * 0.12 + 0.045 * wave);
    }),
  );
  const layers = ridges.map((_, layer) => mix(hills, ground, layer / 3));
  const air = Array.from({ length: height * 2 }, (_, y) => mix(sky, [255, 226, 196], y / 2 / height));
  const sun: Color = [255, 244, 214];
  return paint(width, height, (x, y) => {
    // Goes from the front ridge to the back, because y grows downwards and a point below ridge 3
    // is usually below the others too.
    for (let layer = 3; layer >= 0; layer -= 1) {
      if (y > (ridges[layer]?.[x * 2] ?? height)) return layers[layer] as Color;
    }
    const isSun = (x - width * 0.72) ** 2 + (y - height * 0.33) ** 2 < 36 ** 2;
    return isSun ? sun : (air[y * 2] as Color);
  });
}
