import { Delta, type Op } from 'quill/core';
import type { OutlineBlock } from '../records/artifactRecords';

export interface TextRun {
  text: string;
  bold?: true;
  italic?: true;
  link?: string;
}

/** A line in the editor for text that the AI has written. */
export interface OutlineLine {
  /** ID of the block to which the line belongs. Empty for a new line. */
  id: string;
  kind: OutlineBlock['kind'];
  /** 1 for an indented line. There are no deeper levels. */
  depth: 0 | 1;
  /** Only for headings. */
  level?: 1 | 2 | 3;
  /** Pieces of text, each with its own formatting. There is always at least one. */
  runs: TextRun[];
  /** Who wrote the text. "edited" means that a user has changed the AI's text. */
  source: OutlineBlock['source'];
  /** Set when the line is read-only, because this app doesn't support its content, for example a table. */
  isLocked?: true;
}

let lastLine = 0;

export function newLineId(): string {
  lastLine += 1;
  return `c${Date.now().toString(36)}-${lastLine}`;
}

export const lineText = ({ runs }: OutlineLine): string => runs.map(({ text }) => text).join('');

/** Returns the attributes that connect a line of the editor with its block. */
export const blockMarks = ({ id, source, kind, isLocked }: OutlineLine) => ({
  'ai-id': id || null,
  'ai-source': source,
  'ai-kind': kind === 'summary' ? kind : null,
  'ai-locked': isLocked ? 'false' : null,
});

function lineAttributes(line: OutlineLine): Record<string, unknown> {
  const { kind, level = 3, depth } = line;
  const attributes = {
    ...blockMarks(line),
    ...(kind === 'heading' && { header: level }),
    ...(kind === 'bullet' && { list: 'bullet' }),
    ...(depth === 1 && { indent: 1 }),
  };
  return Object.fromEntries(Object.entries(attributes).filter(([, value]) => value !== null));
}

/** The editor shows each block as one line, also if the AI has written line breaks. */
export const inOneLine = (text: string): string => text.replace(/[\r\n]+/g, ' ');

export function linesToEditorDocument(lines: readonly OutlineLine[]): Delta {
  const document = new Delta();
  for (const line of lines) {
    for (const { text, ...marks } of line.runs) if (text) document.insert(inOneLine(text), marks);
    document.insert('\n', lineAttributes(line));
  }
  return document;
}

function readRun({ insert, attributes = {} }: Op): TextRun {
  const { bold, italic, link } = attributes;
  return {
    text: String(insert),
    ...(bold === true && { bold }),
    ...(italic === true && { italic }),
    ...(typeof link === 'string' && { link }),
  };
}

function readLine(ops: readonly Op[], marks: Record<string, unknown>): OutlineLine {
  const runs = ops.filter(({ insert }) => typeof insert === 'string').map(readRun);
  const header = Number(marks.header) || 0;
  const isSummary = marks['ai-kind'] === 'summary';
  const kind = header > 0 ? 'heading' : marks.list ? 'bullet' : isSummary ? 'summary' : 'paragraph';
  const source = marks['ai-source'];
  return {
    id: typeof marks['ai-id'] === 'string' ? marks['ai-id'] : '',
    kind,
    depth: Number(marks.indent) >= 1 ? 1 : 0,
    ...(kind === 'heading' && { level: Math.min(header, 3) as 1 | 2 | 3 }),
    runs: runs.length > 0 ? runs : [{ text: '' }],
    source: source === 'ai' || source === 'edited' ? source : 'user',
    ...(marks['ai-locked'] !== undefined && { isLocked: true }),
  };
}

export function linesFromEditorDocument(document: Delta): OutlineLine[] {
  const lines: OutlineLine[] = [];
  document.eachLine((line, attributes) => {
    lines.push(readLine(line.ops, attributes));
  });
  return lines;
}
