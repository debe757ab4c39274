/*
 * Changes and describes files in a company's drives, finding them by exact name across all drives.
 * The item that `findFileNamed` returns is what `changeFile` takes, together with the person who
 * acts, while `describeFiles` searches by name itself and reports every match.
 */
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { sizeOfContents } from './contents/writeContents';
import { digestOf } from './driveBytes';
import { addVersion, filesBelow, pathOf, renameItem } from './driveItems';
import { driveOf } from './driveOf';
import type { DriveItem } from './driveRecords';

const namedLike = (company: Company, name: string): DriveItem[] =>
  [...driveOf(company).drives.values()].flatMap(({ root }) =>
    [...filesBelow(root)].filter((file) => file.name === name),
  );

export function findFileNamed(company: Company, name: string): DriveItem {
  // Several drives or folders can hold a file with this name. The first match in the order of the
  // drives wins.
  const [file] = namedLike(company, name);
  if (!file) throw new Error(`The drive has no file ${name}.`);
  return file;
}

interface FileChange {
  text?: string;
  name?: string;
  isTrashed?: boolean;
}

export function changeFile(company: Company, by: Person, file: DriveItem, change: FileChange): void {
  if (change.text !== undefined) {
    // This runs before the rename, so `sizeOfContents` sees the type of the old name. An empty
    // text still adds a version, whereas an empty name changes nothing.
    const draft = { name: file.name, content: `${file.id} ${company.now()}`, text: change.text };
    const contents = { ...draft, size: sizeOfContents(draft) };
    addVersion(company, file, by, { size: contents.size, blob: null, contents });
  }
  if (change.name) renameItem(company, file, change.name, by);
  if (change.isTrashed) file.trashedAt = company.now();
}

export const describeFiles = (company: Company, name: string) =>
  Promise.all(
    namedLike(company, name).map(async (file) => {
      // A file without versions is reported with size 0 and is not hashed.
      const [version] = file.versions;
      return {
        id: file.id,
        driveId: file.drive.id,
        path: pathOf(file),
        size: version?.size ?? 0,
        sha256: version ? await digestOf(company, version, file.name) : '',
        versions: file.versions.length,
      };
    }),
  );
