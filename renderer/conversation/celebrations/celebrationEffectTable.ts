/**
 * Describes as plain data what each effect is made of. An effect name leads to one or more layers,
 * and each layer combines a motion with a number of pieces and either colours or emoji.
 * `buildCelebrationPieces` looks up the name, goes through the layers in their order here and uses
 * the motion to choose how the pieces move. A new motion therefore also needs a function in
 * `moves` there, or the code doesn't compile.
 */
export type CelebrationMotion = 'fall' | 'rise' | 'spark' | 'drift';

/**
 * The pieces of an effect that move in the same way. They are coloured shapes or emoji. For the motion "spark", `count`
 * is the number of explosions.
 */
export interface CelebrationLayer {
  motion: CelebrationMotion;
  count: number;
  /**
   * Given to the pieces in turn, not at random. With 36 pieces and 7 colours, the first colour is
   * used six times and the others five times.
   */
  colors?: readonly string[];
  glyphs?: readonly string[];
  /** Pixels. Only used for the motion "rise". Random when missing. */
  size?: number;
}

/**
 * Gives a CSS variable of the Mantine theme, for example `var(--mantine-color-red-5)`, so the
 * actual colour is only known where the style is applied.
 */
const colour = (name: string, shade = 5) => `var(--mantine-color-${name}-${shade})`;

const red = colour('red');
const orange = colour('orange');
const yellow = colour('yellow');
const green = colour('green');
const cyan = colour('cyan');
const blue = colour('blue');
const indigo = colour('indigo');
const purple = colour('violet');
const pink = colour('pink');
const grey = colour('gray', 4);

const celebrationPalettes = {
  festive: ['var(--accent)', yellow, pink, green, orange, purple, cyan],
  rainbow: [red, orange, yellow, green, blue, purple],
  flame: [yellow, orange, red],
  pastel: [pink, cyan, yellow, grey],
};
const { festive, rainbow, flame, pastel } = celebrationPalettes;

const layer = (motion: CelebrationMotion, count: number, colors: readonly string[]): CelebrationLayer => ({
  motion,
  count,
  colors,
});
/**
 * Emoji must be separated by exactly one space, because a second space would add an empty glyph.
 * `✨ ⭐` with a count of 18 gives nine pieces of each. Without `size`, the property is left out,
 * and rising pieces then get a random size.
 */
const shown = (motion: CelebrationMotion, count: number, glyphs: string, size?: number): CelebrationLayer => ({
  motion,
  count,
  glyphs: glyphs.split(' '),
  ...(size ? { size } : {}),
});

/**
 * The keys must be the same as the `effect` names in `celebrationPhrases`. For sparks, the count
 * is multiplied: `diwali` has 4 explosions of 18 rays and 7 lamps, so 79 pieces.
 */
export const celebrationEffectTable: Readonly<Record<string, readonly CelebrationLayer[]>> = {
  confetti: [layer('fall', 36, festive)],
  rainbow: [layer('fall', 42, rainbow)],
  balloons: [layer('rise', 14, festive)],
  fireworks: [layer('spark', 5, festive)],
  diwali: [layer('spark', 4, flame), shown('rise', 7, '🪔')],
  lanterns: [shown('rise', 9, '🏮'), layer('spark', 2, [red, yellow, orange])],
  stars: [shown('fall', 18, '✨ ⭐'), shown('rise', 1, '🌙', 64)],
  colours: [layer('drift', 14, [pink, yellow, green, purple, cyan, orange])],
  snow: [shown('fall', 26, '❄️')],
  hanukkah: [layer('spark', 4, [blue, cyan, grey, indigo]), shown('fall', 10, '✨')],
  leaves: [shown('fall', 22, '🍂 🍁')],
  hearts: [shown('rise', 16, '❤️ 💖 💕')],
  spooky: [shown('rise', 10, '🦇 👻'), shown('fall', 8, '🎃')],
  spring: [shown('fall', 22, '🌸 🌷 🐣')],
  marigold: [layer('fall', 26, [orange, yellow]), shown('fall', 10, '🌼')],
  shamrocks: [shown('fall', 22, '☘️ 🍀')],
  baby: [shown('rise', 12, '👶 🍼 🧸'), layer('fall', 18, pastel)],
  wedding: [shown('rise', 12, '💍 💐 💕'), layer('fall', 18, pastel)],
  graduation: [shown('rise', 10, '🎓'), layer('fall', 24, festive)],
  welcome: [shown('rise', 10, '👋'), layer('fall', 20, festive)],
  rockets: [shown('rise', 8, '🚀'), layer('spark', 2, festive)],
  trophy: [shown('rise', 6, '🏆'), layer('spark', 3, flame)],
  applause: [shown('rise', 14, '👏 ⭐ 💐')],
  apples: [shown('fall', 20, '🍎 🍯')],
  carnival: [layer('fall', 30, rainbow), shown('rise', 8, '🎭')],
  moon: [shown('rise', 1, '🌕', 96), shown('fall', 14, '🥮 ✨')],
  sparkle: [shown('fall', 18, '✨'), layer('spark', 2, flame)],
  summer: [shown('fall', 18, '☀️ 🌴 🍉')],
  earth: [shown('fall', 20, '🌱 🍃 🌍')],
  water: [shown('fall', 26, '💦 💧')],
};
