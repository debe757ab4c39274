/*
 * Reads attached files and answers a question with an excerpt from each. Reading is asynchronous
 * and has to be done beforehand, because an Answerer returns its answer directly and works on the
 * finished texts.
 */
import { cutText } from '../../common/cutText';
import type { Company } from '../company/Company';
import { readDocument } from '../notepad/readDocument';
import { findBlob } from '../recorder/blobs';
import { wordsOf } from './answerFromChats';
import { findBestSentence, MOST_EXCERPT_CHARS } from './findFiles';
import type { Answerer } from './planAnswer';

export interface AttachedFile {
  name: string;
  text: string;
}

/**
 * The result has the order of the ids, whichever file is read first. A document that can't be read
 * gets an empty text, but an error from findBlob makes the whole call fail.
 */
export const readAttachments = (company: Company, ids: readonly string[]): Promise<AttachedFile[]> =>
  Promise.all(
    ids.map(async (id) => {
      const blob = findBlob(company, id);
      return { name: blob.name, text: (await readDocument(blob).catch(() => '')).trim() };
    }),
  );

/** Returns the passage of a file that matches the question, or else the beginning of the file. */
function excerptOf({ text }: AttachedFile, question: string): string {
  const asked = wordsOf(question);
  const passage = findBestSentence(text, asked);
  // Accepts the passage if at least one word of the question occurs in it, even inside a longer
  // word.
  const isAnswer = asked.some((word) => passage.toLowerCase().includes(word));
  return isAnswer ? passage : cutText(text.replace(/\s+/g, ' '), MOST_EXCERPT_CHARS);
}

export const answerFromAttachments: Answerer = ({ text, attachments = [] }) => {
  // Null leaves the question to the next answerer.
  if (attachments.length === 0) return null;
  const read = attachments.filter((file) => file.text);
  // Only files with text are numbered. If the second of three is empty, the first and third get
  // [1] and [2].
  const sources = read.map((file, index) => ({
    title: file.name,
    marker: `[${index + 1}]`,
    excerpt: excerptOf(file, text),
  }));
  const lines = [
    ...sources.map(({ title, marker, excerpt }) => `- **${title}**: “${excerpt}” ${marker}`),
    ...attachments.filter((file) => !file.text).map(({ name }) => `- **${name}**: I can’t read anything in it.`),
  ];
  return {
    steps: attachments.map(({ name }) => ({ tool: 'read_files', message: `Reading ${name}` })),
    text: `This is what I found in your files:\n\n${lines.join('\n')}`,
    metadata: { provenance: { kind: 'retrieval', citation_count: sources.length, sources } },
  };
};
