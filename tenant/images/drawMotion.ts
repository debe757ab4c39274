/*
 * Draws each frame by asking a figure how far a pixel is from the edge and turning that into one
 * of 16 shades. The figures join shapes with `max` and cut them with `min`.
 */
import { clamp } from '../../common/clamp';
import { type Color, color, mix } from './paint';
import { writeGif } from './writeGif';

const FRAMES = 14;
const SHADES = 16;
const TURN = 2 * Math.PI;

/**
 * Returns how far a point is from the edge of the drawn shape: positive inside the shape, negative outside. `time` runs
 * from 0 to 1 and then repeats.
 */
type Figure = (x: number, y: number, time: number) => number;

const ring = (x: number, y: number, radius: number, thickness: number) =>
  thickness - Math.abs(Math.hypot(x, y) - radius);

const figures = {
  heart: (x, y, time) => {
    const size = 0.75 + 0.14 * Math.sin(time * TURN) ** 2;
    const [px, py] = [x / size, (0.1 - y) / size];
    return 0.75 - Math.hypot(px, 1.15 * py - 0.62 * Math.sqrt(Math.abs(px)));
  },
  star: (x, y, time) => {
    // A fifth of a turn brings the five points back onto each other, so the loop has no jump.
    const angle = Math.atan2(y, x) + (time * TURN) / 5;
    return 0.5 + 0.2 * Math.cos(5 * angle) - Math.hypot(x, y);
  },
  ball: (x, y, time) => {
    const height = Math.abs(Math.sin(time * TURN));
    // y grows downwards: the centre moves from 0.5 at rest up to -0.45, and the second part is the
    // floor below 0.82.
    return Math.max(0.28 - Math.hypot(x, y - 0.5 + height * 0.95), y - 0.82);
  },
  // Adding 9 keeps the number before `%` positive, because a negative one would give a negative
  // remainder.
  waves: (x, y, time) => 0.18 - Math.abs(((y * 2.2 + 0.35 * Math.sin(x * 4 + time * TURN) + 9) % 0.8) - 0.4),
  sun: (x, y, time) => {
    const angle = Math.atan2(y, x) * 12 + time * TURN;
    const rays = Math.min(ring(x, y, 0.68, 0.14), Math.cos(angle) * 0.2);
    return Math.max(0.42 - Math.hypot(x, y), rays);
  },
  smile: (x, y, time) => {
    const [px, py] = [x - 0.12 * Math.sin(time * TURN), y];
    const eyes = 0.1 - Math.min(Math.hypot(px - 0.27, py + 0.2), Math.hypot(px + 0.27, py + 0.2));
    const mouth = py > 0.08 ? ring(px, py, 0.42, 0.07) : -1;
    // The minus sign turns eyes and mouth into holes in the face.
    return Math.min(0.8 - Math.hypot(px, py), -Math.max(eyes, mouth));
  },
  confetti: (x, y, time) => {
    const column = Math.round(x * 4);
    // The double remainder gives 0 to 2 for negative columns too: -4 gives -1, then 2.
    const fall = (y + 4 - time * (1 + (((column % 3) + 3) % 3)) + column * 0.37) % 0.5;
    return 0.08 - Math.hypot(x - column / 4, fall - 0.25);
  },
} satisfies Record<string, Figure>;

export type Motion = keyof typeof figures;
export const motions = Object.keys(figures) as Motion[];

/** Returns an endless GIF of a moving shape, such as a heart, in two colours. */
export function drawMotion(motion: Motion, width: number, height: number, [ground, ink]: [string, string]): Buffer {
  const colors = Array.from({ length: SHADES }, (_, shade) => {
    return mix(color(ground), color(ink), shade / (SHADES - 1)).map(Math.round) as Color;
  });
  const figure: Figure = figures[motion];
  // Time stops at 13/14, because 1 would show the first position twice.
  const frames = Array.from({ length: FRAMES }, (_, frame) => {
    const pixels = new Uint8Array(width * height);
    for (let at = 0; at < pixels.length; at += 1) {
      // The centre is 0 and half the height is 1: at 200 by 100, x starts at -2 and y at -1.
      const x = ((at % width) - width / 2) / (height / 2);
      const y = (Math.floor(at / width) - height / 2) / (height / 2);
      // Blends the edge over one pixel, so that it looks smooth.
      const cover = 0.5 + (figure(x, y, frame / FRAMES) * height) / 2;
      // On the edge, `cover` is 0.5, which gives shade 8 of 0 to 15.
      pixels[at] = Math.round(clamp(cover, 0, 1) * (SHADES - 1));
    }
    return pixels;
  });
  return writeGif({ width, height, colors, frames, delay: 7 });
}
