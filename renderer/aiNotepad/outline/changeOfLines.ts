import { Delta } from 'quill/core';
import { diffPieces } from '../saving/diffByLine';
import { linesFromEditorDocument, linesToEditorDocument, lineText, type OutlineLine } from './outlineLines';

const keysOf = (lines: readonly OutlineLine[]) => lines.map(({ id }, place) => id || `line ${place}`);

/**
 * Returns a `Delta` that turns the line `from` into the line `to`. It always covers the whole old line, so that the
 * `Delta` of the next line can be appended.
 */
function changeOfLine(from: Delta, to: OutlineLine): Delta {
  const change = from.diff(linesToEditorDocument([to]));
  const passed = change.ops.reduce((sum, { retain, delete: gone = 0 }) => sum + Number(retain ?? 0) + gone, 0);
  return new Delta(change.ops).retain(from.length() - passed);
}

/**
 * Returns a `Delta` that changes the editor's lines to `wanted`. Empty lines and spaces at the end of lines stay,
 * because the user may still be typing there.
 */
export function changeOfLines(document: Delta, wanted: readonly OutlineLine[]): Delta {
  const shown = linesFromEditorDocument(document);
  const ids = new Set(wanted.map(({ id }) => id));
  const isBegun = (line: OutlineLine) => !ids.has(line.id) && lineText(line).trim() === '';
  const { written, isLeft } = diffPieces(keysOf(shown.filter((line) => !isBegun(line))), keysOf(wanted));
  const wantedByKey = new Map(keysOf(wanted).map((key, place) => [key, wanted[place] as OutlineLine]));

  let change = new Delta();
  let solid = 0;
  const insertBefore = (place: number) => {
    const lines = (written[place] ?? []).map((key) => wantedByKey.get(key) as OutlineLine);
    change = change.concat(linesToEditorDocument(lines));
  };
  document.eachLine(({ ops }, attributes, place) => {
    const line = shown[place] as OutlineLine;
    const from = new Delta(ops).insert('\n', attributes);
    if (isBegun(line)) {
      change.retain(from.length());
      return;
    }
    insertBefore(solid);
    const to = isLeft[solid] ? wantedByKey.get(line.id || `line ${solid}`) : undefined;
    const isSame = to && lineText(to).trim() === lineText(line).trim();
    if (to) change = change.concat(changeOfLine(from, isSame ? { ...to, runs: line.runs } : to));
    else change.delete(from.length());
    solid += 1;
  });
  insertBefore(solid);
  return change.chop();
}
