/*
 * Searches the company's drive for files that can help to answer a question. Each file that passes
 * the access checks is read and scored by how many of the question's words occur in its name or
 * text. The best ones are returned with a link and their most fitting sentence as an excerpt.
 * Nothing is indexed, so each search reads the files again.
 */
import { setImmediate as giveWay } from 'node:timers/promises';
import { cutText } from '../../common/cutText';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { isTrashed, roleOn } from '../drive/driveAccess';
import { textOf } from '../drive/driveBytes';
import { driveOf } from '../drive/driveOf';
import { itemAddress } from '../drive/drivePayloads';
import type { DriveItem } from '../drive/driveRecords';
import { scanStatus } from '../drive/scan';
import { wordsOf } from './answerFromChats';

export interface FoundFile {
  title: string;
  url: string;
  excerpt: string;
  updated_at: string | null;
}

const MOST_FILES = 2;
export const MOST_EXCERPT_CHARS = 240;
/**
 * Number of files read before the loop gives way to other work.
 */
const AT_ONCE = 400;

/** Returns the sentence of the text that contains the most of the given words. */
export function findBestSentence(text: string, words: readonly string[]): string {
  const worthOf = (sentence: string) => words.filter((word) => sentence.toLowerCase().includes(word)).length;
  // Splits after ".", "!" or "?" only when white space follows, so "3.5" stays whole. Line breaks
  // also end a sentence, which separates headings and list items.
  const sentences = text.split(/(?<=[.!?])\s+|\n+/).map((sentence) => ({ sentence, worth: worthOf(sentence) }));
  // The sort is stable, so the earliest sentence wins a tie. If no sentence has a match, this is
  // the first one.
  const [best] = sentences.sort((one, other) => other.worth - one.worth);
  // Removes leading list and heading marks, so "## Returns" becomes "Returns".
  return cutText((best?.sentence ?? '').replace(/^[\s#*-]+/, ''), MOST_EXCERPT_CHARS);
}

/**
 * Returns up to `MOST_FILES` files that the user can open and that contain at least half of the question's words. The
 * best match comes first.
 */
export async function findFiles(company: Company, person: Person, question: string): Promise<FoundFile[]> {
  const asked = wordsOf(question);
  // Without words to look for, the threshold below would be 0 and every file would match.
  if (asked.length === 0 || company.seed.apps.drive !== true) return [];
  const found: { item: DriveItem; text: string; shared: number }[] = [];
  let read = 0;
  for (const item of driveOf(company).items.values()) {
    const [version] = item.versions;
    // These checks come before `textOf`, so the text of a skipped file is never read.
    if (!version || !roleOn(item, person) || isTrashed(item) || scanStatus(company, version) !== 'clean') continue;
    read += 1;
    // Lets the event loop serve other requests during a long search, at the 400th file, the 800th
    // and so on.
    if (read % AT_ONCE === 0) await giveWay();
    const text = await textOf(version, item.name);
    const all = `${item.name} ${text}`.toLowerCase();
    const shared = asked.filter((word) => all.includes(word)).length;
    // For three words the threshold is 1.5, so two must occur. A word in the file name counts as
    // well.
    if (shared >= asked.length / 2) found.push({ item, text, shared });
  }
  return found
    .sort((one, other) => other.shared - one.shared)
    .slice(0, MOST_FILES)
    .map(({ item, text }) => ({
      title: item.name,
      url: new URL(itemAddress(company, item)).pathname,
      excerpt: findBestSentence(text, asked),
      updated_at: isoTime(item.updatedAt),
    }));
}
