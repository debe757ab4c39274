import { joinPhrases } from '../../foundation/text/phrases';
import { translateFormat } from '../../foundation/text/translateFormat';

const MOST_NAMED = 3;

/** Returns the names of the first three files and the number of the others. Empty when there are no files. */
export function fileNamesText(files: ReadonlyArray<{ name: string }>): string {
  const names = files.slice(0, MOST_NAMED).map(({ name }) => name);
  const count = files.length - names.length;
  return joinPhrases(names.join(', '), count > 0 && translateFormat('drive_zip_left_out_more', { count }));
}
