import { createElement, type ReactElement } from 'react';

export type Piece = string | ReactElement;

/**
 * The text of a message while it is being rendered. At first, it is one string. Then links, mentions and other parts
 * are replaced by elements.
 */
export type Content = Piece | readonly Content[];

export const toPieces = (content: Content): readonly Piece[] =>
  typeof content === 'object' && Symbol.iterator in content ? content.flatMap(toPieces) : [content as Piece];

/**
 * Replaces each match of `matcher` in the text with an element. A regular expression must have exactly one group,
 * around the whole match. Otherwise, `split` would drop the matches.
 */
export function replaceText(
  content: Content,
  matcher: string | RegExp,
  draw: (found: string, place: number) => Piece,
): Piece[] {
  let place = 0;
  return toPieces(content).flatMap((piece) => {
    if (typeof piece !== 'string') return [piece];
    const parts = piece.split(matcher);
    if (parts.length === 1) return piece ? [piece] : [];
    const pieces: Piece[] = [];
    for (const [index, part] of parts.entries()) {
      const isMatch = typeof matcher !== 'string' && index % 2 === 1;
      if (typeof matcher === 'string' && index > 0) pieces.push(draw(matcher, place++));
      if (isMatch) pieces.push(draw(part, place++));
      else if (part) pieces.push(part);
    }
    return pieces;
  });
}

/**
 * Matches the parts into which a long text is split. The browser takes seconds to lay out a long right-to-left text in
 * one piece.
 */
const PART = /.{1,1000}\S{0,200}/gsu;

/**
 * Matches right-to-left characters, to count how often a long text changes its direction. After thousands of changes,
 * layout is slow unless each part gets its own line.
 */
const LEFTWARDS =
  '[\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc\\u{10800}-\\u{10fff}\\u{1e800}-\\u{1efff}\\u200f\\u202a-\\u202e\\u2066-\\u2069]';
const TURN = new RegExp(`${LEFTWARDS}(?!${LEFTWARDS})[\\p{L}\\d]`, 'gu');
const MOST_TURNS = 2000;

export const splitLongText = (content: Content): Piece[] =>
  toPieces(content).flatMap((piece, place): readonly Piece[] => {
    if (typeof piece !== 'string') return [piece];
    const parts: string[] = piece.match(PART) ?? [];
    if (parts.length < 2 || (piece.match(TURN)?.length ?? 0) <= MOST_TURNS) return parts;
    return parts.map((part, index) =>
      createElement('span', { key: `${place}.${index}`, style: { display: 'block' } }, part),
    );
  });
