/*
 * Cuts each string at the spans that `detectedSpans` finds and puts a `DetectedItem` in place of
 * each span. Elements from earlier steps pass through unchanged, so their text isn't searched.
 */
import { detectedSpans } from '../../../foundation/messageText/detectItems';
import { type Content, type Piece, toPieces } from '../content';
import { DetectedItem, type DetectionContext } from './DetectedItem';

/** Replaces the times, phone numbers and references such as "task #12" in a text with clickable elements. */
export function applyDetections(content: Content, context: DetectionContext): Piece[] {
  // Counts across all pieces, because the results end up in one flat list, where keys must be
  // unique.
  let count = 0;
  return toPieces(content).flatMap((piece) => {
    if (typeof piece !== 'string') return [piece];
    const pieces: Piece[] = [];
    // Position after the last span. In a text of 10 characters with a span from 5 to 8, the result
    // is characters 0 to 5, the element, and characters 8 to 10.
    let end = 0;
    for (const { kind, text, start, end: next } of detectedSpans(piece)) {
      if (start > end) pieces.push(piece.slice(end, start));
      pieces.push(<DetectedItem key={`detected-${count}`} kind={kind} text={text} context={context} />);
      count += 1;
      end = next;
    }
    if (end < piece.length) pieces.push(piece.slice(end));
    return pieces;
  });
}
