/*
 * Turns the name of an effect into a flat list of pieces to animate. The name selects layers from
 * `celebrationEffectTable`, and a name that isn't in the table gives an empty list. For each
 * layer, `layerPieces` starts every piece from the same defaults and lets the function for its
 * motion in `moves` overwrite some of them. Randomness comes only from the `random` argument,
 * which is shared by all layers, so a change to one layer also shifts the numbers that later
 * layers get.
 */
import { type CelebrationLayer, type CelebrationMotion, celebrationEffectTable } from './celebrationEffectTable';

export interface CelebrationPiece {
  motion: CelebrationMotion;
  /** `x` and `y` are in percent of the area that the effect covers. */
  x: number;
  y: number;
  delay: number;
  duration: number;
  rotate: number;
  /** `sway` and `size` are in pixels. */
  sway: number;
  /**
   * Stays 0 for falling coloured shapes, because their motion sets no size.
   */
  size: number;
  color: string;
  glyph: string | null;
}

type Random = () => number;

const SPARKS = 18;
const roundWhole = Math.round;
const roundTenth = (value: number) => Math.round(value * 10) / 10;

/** Don't change the order of the calls to `random`: the same random numbers must always give the same pieces. */
const moves: Record<
  CelebrationMotion,
  (random: Random, layer: CelebrationLayer, place: number, isGlyph: boolean) => Partial<CelebrationPiece>
> = {
  // Emoji use six random numbers and coloured shapes only three. Neither branch sets `y`, so it
  // stays 0.
  fall: (random, _layer, _place, isGlyph) =>
    isGlyph
      ? {
          x: roundTenth(100 * random()),
          delay: roundWhole(1200 * random()),
          duration: 3200,
          rotate: roundWhole(120 * random() - 60),
          sway: roundWhole(80 * random() - 40),
          size: roundWhole(18 + 10 * random()),
        }
      : {
          x: roundTenth(100 * random()),
          delay: roundWhole(400 * random()),
          duration: 1500,
          rotate: roundWhole(720 * random() - 360),
        },
  // With a fixed `size`, `random` isn't called for it, so such a piece uses five numbers instead
  // of six.
  rise: (random, { size }, _place, isGlyph) => ({
    x: roundTenth(4 + 92 * random()),
    delay: roundWhole(900 * random()),
    duration: roundWhole(3000 + 600 * random()),
    rotate: roundWhole(20 * random() - 10),
    sway: roundWhole(60 * random() - 30),
    size: size ?? roundWhole((isGlyph ? 22 : 26) + 12 * random()),
  }),
  // `place` staggers the explosions: the third one (place 2) starts between 760 and 910.
  spark: (random, _layer, place) => ({
    x: roundTenth(15 + 70 * random()),
    y: roundTenth(15 + 45 * random()),
    delay: roundWhole(380 * place + 150 * random()),
    size: roundWhole(80 + 60 * random()),
    duration: 1100,
  }),
  drift: (random) => ({
    x: roundTenth(5 + 90 * random()),
    y: roundTenth(25 + 65 * random()),
    delay: roundWhole(1000 * random()),
    duration: 2200,
    rotate: 0,
    size: roundWhole(90 + 90 * random()),
  }),
};

/**
 * Goes round the list again when there are more pieces than entries: with 7 colours, place 9 gets
 * the entry at index 2. A missing or empty list gives undefined, so the caller's fallback is used.
 */
const atPlace = (list: readonly string[] | undefined, place: number) => list?.[place % list.length];

function layerPieces(layer: CelebrationLayer, random: Random): CelebrationPiece[] {
  const { motion, count, colors, glyphs } = layer;
  return Array.from({ length: count }, (_, place) => place).flatMap((place) => {
    const piece = {
      motion,
      x: 0,
      y: 0,
      delay: 0,
      duration: 0,
      rotate: 0,
      sway: 0,
      size: 0,
      color: atPlace(colors, place) ?? '',
      glyph: atPlace(glyphs, place) ?? null,
      ...moves[motion](random, layer, place, Boolean(glyphs)),
    };
    if (motion !== 'spark') return [piece];
    // One explosion becomes 18 rays that differ only in `rotate`: 0, 20, 40 and so on up to 340.
    // The random numbers were drawn before this step, so the rays share their position, delay,
    // size and colour.
    return Array.from({ length: SPARKS }, (_, ray) => ({ ...piece, rotate: roundWhole((360 * ray) / SPARKS) }));
  });
}

/**
 * Returns the moving pieces of an effect, for example of confetti. The same random numbers always give the same pieces.
 */
export const buildCelebrationPieces = (effect: string, random: Random = Math.random): CelebrationPiece[] =>
  (celebrationEffectTable[effect] ?? []).flatMap((layer) => layerPieces(layer, random));
