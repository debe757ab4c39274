/*
 * Draws a simplified app window on a diagonal gradient, with a sidebar, bars in place of text, and
 * a table, chart or letter as its content. `drawScreen` lists rounded blocks from back to front,
 * `layBlocks` records which one is on top at each fine point, and `paint` asks for the color point
 * by point. The order of the list matters, because a block covers those before it.
 */
import { type Color, color, mix, paint } from '../images/paint';

export const SCREEN = { width: 960, height: 540 };

type ScreenKind = 'table' | 'chart' | 'letter';

interface Block {
  x: number;
  y: number;
  width: number;
  height: number;
  radius?: number;
  fill: Color;
}

const white: Color = [255, 255, 255];
const ink: Color = [52, 62, 72];
const grey: Color = [226, 231, 235];

const line = (x: number, y: number, width: number, fill = grey): Block => ({
  x,
  y,
  width,
  height: 10,
  radius: 5,
  fill,
});

function contentOf(kind: ScreenKind, accent: Color): Block[] {
  const soft = mix(accent, white, 0.72);
  if (kind === 'chart') {
    // The bars stand on a common baseline at y = 450. The first starts at 450 - 90 = 360, and the
    // last, at x = 300 + 7 × 68 = 776, gets the full accent color.
    const heights = [90, 130, 112, 168, 150, 214, 196, 260];
    return [
      line(300, 130, 150, ink),
      ...heights.map((height, at) => {
        const fill = at === heights.length - 1 ? accent : soft;
        return { x: 300 + at * 68, y: 450 - height, width: 44, height, radius: 8, fill };
      }),
    ];
  }
  if (kind === 'letter') {
    // The length 0 draws nothing and leaves a gap between two paragraphs.
    const lengths = [480, 520, 430, 0, 500, 470, 510, 220];
    return [
      line(300, 130, 260, ink),
      ...lengths.map((length, at) => line(300, 180 + at * 28, length)),
      { x: 300, y: 430, width: 130, height: 34, radius: 17, fill: accent },
    ];
  }
  // The remainder varies the widths but gives the same picture each time: row 3 gets 130 + 111 %
  // 90 = 151.
  return [130, 184, 238, 292, 346, 400].flatMap((y, at) => [
    { x: 300, y, width: 36, height: 36, radius: 18, fill: at % 2 ? soft : mix(accent, white, 0.4) },
    line(352, y + 4, 130 + ((at * 37) % 90), ink),
    line(352, y + 22, 220),
    { x: 740, y: y + 6, width: 84, height: 24, radius: 12, fill: at === 1 ? accent : grey },
  ]);
}

/** Images are drawn at twice their size and then reduced, so that edges look smooth. */
const FINE = 2;

/**
 * Measures the distance to the block shrunk by its radius on each side. With radius 8, a corner
 * point has dx = dy = 8, and 128 > 64 puts it outside, while the middle of an edge gives 64 and is
 * inside.
 */
function isInside({ x, y, width, height, radius = 0 }: Block, px: number, py: number): boolean {
  const dx = Math.max(x + radius - px, px - (x + width - radius), 0);
  const dy = Math.max(y + radius - py, py - (y + height - radius), 0);
  return dx * dx + dy * dy <= radius * radius;
}

/**
 * Returns which block is visible at each point of the image: 1 for the first block, 0 for none. Later blocks cover
 * earlier ones.
 */
function layBlocks(blocks: readonly Block[]): Uint8Array {
  const across = SCREEN.width * FINE;
  // One byte per point leaves room for 255 blocks.
  const dots = new Uint8Array(across * SCREEN.height * FINE);
  for (const [index, block] of blocks.entries()) {
    // Blocks must lie within the image, because an x beyond the right edge would land in the next
    // row.
    for (let y = block.y * FINE; y < (block.y + block.height) * FINE; y += 1) {
      for (let x = block.x * FINE; x < (block.x + block.width) * FINE; x += 1) {
        if (isInside(block, x / FINE, y / FINE)) dots[y * across + x] = index + 1;
      }
    }
  }
  return dots;
}

export function drawScreen(kind: ScreenKind, accentName: string): Buffer {
  const accent = color(accentName);
  const { width, height } = SCREEN;
  const blocks: Block[] = [
    { x: 60, y: 40, width: 840, height: 460, radius: 14, fill: white },
    { x: 60, y: 40, width: 190, height: 460, radius: 14, fill: mix(accent, white, 0.88) },
    ...[0, 1, 2].map((at) => ({
      x: 80 + at * 20,
      y: 58,
      width: 12,
      height: 12,
      radius: 6,
      fill: mix(accent, white, 0.5),
    })),
    ...[0, 1, 2, 3, 4].map((at) =>
      line(84, 110 + at * 34, 100 + ((at * 29) % 44), mix(accent, white, at === 1 ? 0.2 : 0.6)),
    ),
    { x: 300, y: 72, width: 540, height: 28, radius: 14, fill: [241, 244, 246] },
    ...contentOf(kind, accent),
  ];
  const top = mix(accent, white, 0.25);
  const bottom = mix(accent, [20, 24, 36], 0.45);
  const dots = layBlocks(blocks);
  return paint(width, height, (x, y) => {
    // At x = 60, y = 40 the index is 80 × 1920 + 120. A point without a block gives index -1,
    // hence undefined, and shows the gradient.
    const block = blocks[(dots[y * FINE * width * FINE + x * FINE] ?? 0) - 1];
    return block?.fill ?? mix(top, bottom, (x + y) / (width + height));
  });
}
