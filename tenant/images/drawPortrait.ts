/*
 * Paints a square portrait without any drawing library: each sample point is scaled to the range 0
 * to 1 and takes the colour of the first shape that contains it.
 */
import type { PortraitSeed } from '../CompanySeed';
import { color, mix, paint } from './paint';

const SIZE = 192;

const inEllipse = (x: number, y: number, centerX: number, centerY: number, radiusX: number, radiusY: number) =>
  ((x - centerX) / radiusX) ** 2 + ((y - centerY) / radiusY) ** 2 <= 1;

export function drawPortrait(look: PortraitSeed): Buffer {
  const background = color(look.background);
  const skin = color(look.skin);
  const shade = mix(skin, [60, 30, 20], 0.18);
  const hair = color(look.hair);
  const clothes = color(look.clothes);
  return paint(SIZE, SIZE, (left, top) => {
    const x = left / SIZE;
    const y = top / SIZE;
    // The shapes are tested from front to back. The second ellipse cuts the hairline out of the
    // face, so (0.5, 0.3) lies in both and falls through to the hair.
    if (inEllipse(x, y, 0.5, 0.44, 0.165, 0.21) && !inEllipse(x, y, 0.46, 0.22, 0.24, 0.13)) return skin;
    if (inEllipse(x, y, 0.5, 0.37, 0.205, 0.2)) return hair;
    if (look.longHair && inEllipse(x, y, 0.5, 0.5, 0.235, 0.27) && y < 0.7) return hair;
    if (Math.abs(x - 0.5) < 0.075 && y > 0.5 && y < 0.74) return shade;
    if (inEllipse(x, y, 0.5, 1.03, 0.36, 0.33)) return clothes;
    return mix(background, [255, 255, 255], 0.25 * (1 - y));
  });
}
