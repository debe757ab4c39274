import { setImmediate as giveWay } from 'node:timers/promises';
import type { Company } from '../../company/Company';
import { digestOf, textOf } from '../driveBytes';
import type { DriveItem } from '../driveRecords';
import { scanStatus } from '../scan';

/**
 * Largest number of files that are read to find identical ones. Files with a unique size have no copies, so they aren't
 * read.
 */
const MOST_READ = 2000;
const MOST_COMPARED = 400;
/** Number of characters. Shorter texts aren't compared, because they can be similar by chance. */
const SHORTEST_TEXT = 80;
const ALIKE = 0.75;

export interface DuplicateGroup {
  key: string;
  kind: 'identical' | 'same_text' | 'similar';
  similarity: number | null;
  files: DriveItem[];
}

function gather<Key>(files: readonly DriveItem[], keyOf: (file: DriveItem) => Key): DriveItem[][] {
  const groups = new Map<Key, DriveItem[]>();
  for (const file of files) {
    const key = keyOf(file);
    const group = groups.get(key);
    if (group) group.push(file);
    else groups.set(key, [file]);
  }
  return [...groups.values()].filter((group) => group.length > 1);
}

/** Returns all sequences of three words in a text. Two texts are similar when they share most of these sequences. */
function phrasesOf(text: string): Set<string> {
  const words = text.split(/\s+/);
  return new Set(words.slice(2).map((word, at) => `${words[at]} ${words[at + 1]} ${word}`));
}

function likeness(one: Set<string>, other: Set<string>): number {
  let shared = 0;
  for (const phrase of one) if (other.has(phrase)) shared += 1;
  return shared / Math.max(1, one.size + other.size - shared);
}

/** Finds duplicates of the files in `scope`: files with the same bytes, the same text, or a similar text. */
export async function* findDuplicates(
  company: Company,
  all: readonly DriveItem[],
  scope: ReadonlySet<DriveItem>,
): AsyncGenerator<{ checked: number; isCapped?: boolean; groups: DuplicateGroup[] }> {
  const readable = all.filter(({ versions: [version] }) => version && scanStatus(company, version) === 'clean');
  const isWanted = (group: DriveItem[]) => group.some((file) => scope.has(file));
  let checked = 0;

  for (const sameSize of gather(readable, ({ versions }) => versions[0]?.size).filter(isWanted)) {
    if (checked + sameSize.length > MOST_READ) {
      yield { checked, isCapped: true, groups: [] };
      break;
    }
    const digests = new Map<DriveItem, string>();
    for (const file of sameSize) {
      const [version] = file.versions;
      if (version) digests.set(file, await digestOf(company, version, file.name).catch(() => `unreadable ${file.id}`));
    }
    checked += sameSize.length;
    const groups = gather(sameSize, (file) => digests.get(file)).filter(isWanted);
    yield {
      checked,
      groups: groups.map((files) => ({ key: `identical-${files[0]?.id}`, kind: 'identical', similarity: null, files })),
    };
  }

  const texts = new Map<DriveItem, string>();
  for (const [at, file] of readable.entries()) {
    const [version] = file.versions;
    const text = version ? (await textOf(version, file.name)).replace(/\s+/g, ' ').trim() : '';
    if (text.length >= SHORTEST_TEXT) texts.set(file, text);
    if (at % 500 === 499) await giveWay();
  }
  const sameTexts = gather([...texts.keys()], (file) => texts.get(file))
    // Leaves out groups whose files all have the same size. Such files are usually identical, so the search for
    // identical files has already found them.
    .filter((group) => isWanted(group) && new Set(group.map(({ versions }) => versions[0]?.size)).size > 1);
  yield {
    checked,
    groups: sameTexts.map((files) => ({ key: `text-${files[0]?.id}`, kind: 'same_text', similarity: null, files })),
  };

  const rest = [...texts].filter(([file]) => scope.has(file)).slice(0, MOST_COMPARED);
  const phrases = new Map(rest.map(([file, text]) => [file, phrasesOf(text)]));
  const placed = new Set<DriveItem>();
  const similar: DuplicateGroup[] = [];
  for (const [file, own] of phrases) {
    if (placed.has(file)) continue;
    const scores = [...phrases]
      .filter(([other]) => other !== file && !placed.has(other) && texts.get(other) !== texts.get(file))
      .map(([other, theirs]) => ({ other, score: likeness(own, theirs) }))
      .filter(({ score }) => score >= ALIKE);
    if (!scores.length) continue;
    const files = [file, ...scores.map(({ other }) => other)];
    for (const each of files) placed.add(each);
    const similarity = Math.round(Math.min(...scores.map(({ score }) => score)) * 100) / 100;
    similar.push({ key: `similar-${file.id}`, kind: 'similar', similarity, files });
    await giveWay();
  }
  yield { checked, groups: similar };
}
