/*
 * Reads, replaces and versions the sections of a note that has been written up. Edits and
 * simulated AI revisions share one path: `changeSection` records the content before the first
 * change, stores the new content in the note, records the result as a version and then reports the
 * note as touched. `reviseSection` waits, computes reworded content from what is stored by then,
 * and sends it down that path before it notifies viewers. The shape of the content depends on the
 * section: a string for the summary, blocks for the outline, titles for action items and an object
 * of lists for insights.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { cutText } from '../../common/cutText';
import { isRecord } from '../../common/isRecord';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { notifyNoteViewers, touch } from './noteEvents';
import { artifactsPayload, avatarFields, itemPayload } from './notePayload';
import { type Note, nextNotepadId, type OutlineBlock, type Revision, type Section, type SectionVersion } from './notes';

/**
 * A value that isn't a list gives an empty list, and other elements are dropped: `['a', 1]`
 * becomes `['a']`.
 */
const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((each): each is string => typeof each === 'string') : [];

/**
 * For the outline and the insights, the result refers to the note's own arrays, so it must be
 * cloned before it is kept as a version.
 */
export function contentOf({ writeUp, items }: Note, section: Section): unknown {
  if (!writeUp) return refuse(409, 'not_ready', 'This note has not been written up yet.');
  if (section === 'summary') return writeUp.summary ?? '';
  if (section === 'outline') return writeUp.outline;
  if (section === 'action_items') return items.map(({ title }) => title);
  return { decisions: writeUp.decisions, risks: writeUp.risks, themes: writeUp.themes };
}

/** A part of the summary, as the client sends it. `base_text` is the text before the user edited it. */
type SentBlock = OutlineBlock & { base_text?: string; children?: SentBlock[] };

/**
 * Applies the user's changes to the stored summary. Unchanged parts keep the stored text, because a colleague may have
 * edited it.
 */
function takeBlocks(blocks: readonly SentBlock[], before: readonly OutlineBlock[]): OutlineBlock[] {
  // Indexes top-level blocks and their direct children by id, so a block is still found after it
  // has moved between these two levels.
  const known = new Map(before.flatMap((each) => [each, ...(each.children ?? [])]).map((each) => [each.id, each]));
  const take = ({ id, kind, text, source, base_text, anchors, children }: SentBlock): OutlineBlock => {
    const kept = known.get(id);
    // If the user was sent "A" and a colleague has since stored "B", an unchanged "A" keeps "B".
    // If the user sends "C" instead, "C" replaces "B".
    const words = kept && text === base_text ? { text: kept.text, source: kept.source } : { text, source };
    return {
      id,
      kind,
      ...words,
      anchors: kept?.anchors ?? anchors ?? [],
      ...(children && { children: children.map(take) }),
    };
  };
  // The sent list decides which blocks remain and in which order. A stored block that the client
  // leaves out is gone.
  return blocks.map(take);
}

/**
 * For action items this changes nothing, because `contentOf` takes their titles from `note.items`.
 */
function putContent(note: Note, section: Section, content: unknown): void {
  const { writeUp } = note;
  if (!writeUp) return;
  const isSummary = ({ kind }: OutlineBlock) => kind === 'summary';
  // The summary is stored twice, in `summary` and in the outline. Both must match.
  if (section === 'summary') {
    const text = typeof content === 'string' ? content : texts(content).join('\n\n');
    writeUp.summary = text;
    writeUp.outline = writeUp.outline.map((block) => (isSummary(block) ? { ...block, text } : block));
  } else if (section === 'outline') {
    writeUp.outline = takeBlocks(content as SentBlock[], writeUp.outline);
    // Takes the text from the new outline, so this must follow the assignment above. Without a
    // summary block, the summary becomes null.
    writeUp.summary = writeUp.outline.find(isSummary)?.text ?? null;
  }
  if (section === 'insights' && isRecord(content)) {
    const { decisions, risks, themes } = content;
    // All three lists are replaced together, so a list that is missing from the content becomes
    // empty.
    Object.assign(writeUp, { decisions: texts(decisions), risks: texts(risks), themes: texts(themes) });
  }
}

/** Changes a section of the summary, and keeps the previous text as a version. */
export function changeSection(
  company: Company,
  note: Note,
  { section, content, change, by }: Pick<SectionVersion, 'section' | 'content' | 'change' | 'by'>,
): void {
  // Counted before anything is added, because the number of the new version is derived from this
  // length.
  const known = note.versions.filter((version) => version.section === section);
  const add = (version: Pick<SectionVersion, 'content' | 'change' | 'by'>, number: number) =>
    note.versions.unshift({ id: nextNotepadId(company), section, number, at: company.now(), ...version });
  // The first change also saves the text from before it as version 1, without an author. This must
  // happen before `putContent`, which overwrites that text.
  if (known.length === 0) {
    add({ content: structuredClone(contentOf(note, section)), change: 'ai_revision', by: null }, 1);
  }
  putContent(note, section, content);
  // Without earlier versions, the saved original is 1 and this one is max(0, 1) + 1 = 2. With
  // three earlier versions, it is 4. The content is read back from the note, so the version holds
  // what was really stored, not what was sent.
  add({ content: structuredClone(contentOf(note, section)), change, by }, Math.max(known.length, 1) + 1);
  touch(company, note);
}

export const sectionResponse = (company: Company, note: Note, section: Section, me: Person) => ({
  meeting_id: note.id,
  section,
  artifacts: artifactsPayload(note),
  saved_at: isoTime(company.now()),
  ...(section === 'action_items' && { action_items: note.items.map((item) => itemPayload(company, item, me)) }),
});

const PREVIEW_CHARS = 400;

/**
 * Copes with each shape of content: a string stays as it is, lists in an object are joined line by
 * line, and blocks give their text. Children of blocks are left out.
 */
function previewOf(content: unknown): string {
  if (typeof content === 'string') return content;
  const lines = isRecord(content) ? Object.values(content).flatMap(texts) : [];
  const blocks = Array.isArray(content) ? content : [];
  return [...lines, ...blocks.map((block) => (isRecord(block) ? String(block.text ?? '') : String(block)))].join('\n');
}

export const versionPayload = (company: Company, { id, number, change, by, content, at }: SectionVersion) => ({
  id,
  version_number: number,
  change_type: change,
  changed_by: by && { id: by.id, ...avatarFields(company, by) },
  content_preview: cutText(previewOf(content), PREVIEW_CHARS),
  created_at: isoTime(at),
});

/**
 * The mark must be followed by a space or the end, so "Costs rose 2.5 percent. We wait." gives
 * "Costs rose 2.5 percent." Text without such a mark in its first line is returned whole.
 */
const firstSentence = (text: string) => /^.*?[.!?](?=\s|$)/.exec(text)?.[0] ?? text;

/** Simulates the AI by shortening the text or adding standard words. */
function reword(text: string, action: string): string {
  if (['simplify', 'shorten', 'refine'].includes(action)) return firstSentence(text);
  return action === 'expand' ? `${text} This was discussed in detail.` : `In short: ${text}`;
}

const REVISION_DELAY = 1200;

/** Rewrites a section of a summary, or one part of it, and notifies everyone who has the note open. */
export async function reviseSection(
  company: Company,
  note: Note,
  revision: Revision,
  { action, by }: { action: string; by: Person },
): Promise<void> {
  const { section, blockId, id } = revision;
  // With `ref: false`, the pending delay doesn't keep the process running.
  await wait(REVISION_DELAY, undefined, { ref: false });
  const revise = (text: string) => reword(text, action);
  // Headings are never rewritten. If the user selects a heading, the text below the heading is rewritten instead.
  const inBlock = (block: OutlineBlock, isMeant = blockId === null): OutlineBlock => {
    // The result is handed down to the children, so selecting a block also rewrites everything
    // below it. Without a `blockId`, each top-level block starts as selected.
    const isRevised = isMeant || block.id === blockId;
    return {
      ...block,
      ...(isRevised && block.kind !== 'heading' && { text: revise(block.text), source: 'ai' }),
      ...(block.children && { children: block.children.map((child) => inBlock(child, isRevised)) }),
    };
  };
  // Read after the delay, so edits made in the meantime are part of the text that is reworded.
  const before = contentOf(note, section);
  const content =
    section === 'outline'
      ? (before as OutlineBlock[]).map((block) => inBlock(block))
      : typeof before === 'string'
        ? revise(before)
        : Object.fromEntries(Object.entries(before as object).map(([name, list]) => [name, texts(list).map(revise)]));
  changeSection(company, note, { section, content, change: 'ai_revision', by });
  // Set after the new content is stored, so a viewer who reacts to the notification finds the
  // revised section.
  revision.status = 'applied';
  notifyNoteViewers(company, note, 'section:revised', {
    section,
    block_id: blockId,
    revision_id: id,
    status: 'applied',
  });
}
