/*
 * Builds the text from blocks that are empty strings when they have no content, so that `joined`
 * can drop them along with their separators. noteMarkdown takes either the outline or the typed
 * notes, summary and insights, then adds the action items, and puts the title in front only if
 * some block is left. The exported converters for single parts produce the same blocks that
 * noteMarkdown uses.
 */
import { insightSections } from '../detail/insightSections';
import { summaryText } from '../detail/SummaryView';
import { outlineToMarkdown } from '../outline/outlineToMarkdown';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { ArtifactSection } from '../records/artifactRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { MeetingArtifacts } from '../state/contentState';
import { formatDurationShort } from './formatDurationShort';

/**
 * This file converts notes to Markdown for copying. Headings and months are always English, so that other programs
 * recognise them.
 */

type Artifacts = MeetingArtifacts | null;

/**
 * Drops empty strings as well as false, null and undefined, so no separator is doubled or left
 * hanging: "a", "" and "b" give "a · b".
 */
export const joined = (parts: ReadonlyArray<string | false | null | undefined>, by = ' · '): string =>
  parts.filter(Boolean).join(by);

/** Returns the AI's insights, such as decisions and risks, without blank items and empty sections. */
export const filledInsights = (artifacts: Artifacts): ArtifactSection[] =>
  insightSections(artifacts)
    .map((section) => ({ ...section, items: section.items.map((item) => item.trim()).filter(Boolean) }))
    .filter(({ items }) => items.length);

/**
 * Uses || because a title of nothing but spaces becomes "" after trimming and must give way to the
 * text.
 */
export const actionItemTitle = ({ title, text }: NotepadActionItem): string => title?.trim() || text?.trim() || '';

/** Some servers send `done`, others `status`. */
export const isActionItemDone = ({ done, status }: NotepadActionItem): boolean => done ?? status === 'completed';

const longDate = new Intl.DateTimeFormat('en-US', { month: 'long', day: '2-digit', year: 'numeric' });
/**
 * A due date without a time is parsed as midnight UTC. Printed in a local zone west of Greenwich,
 * 2026-03-05 would turn into Mar 04, so UTC is used here too.
 */
const dueDate = new Intl.DateTimeFormat('en-US', { month: 'short', day: '2-digit', year: 'numeric', timeZone: 'UTC' });

function formatted(format: Intl.DateTimeFormat, value: string | null | undefined): string {
  // A missing value becomes "", which gives an invalid date and so an empty result. Passing null
  // itself would give a date in 1970.
  const date = new Date(value ?? '');
  return Number.isNaN(date.getTime()) ? '' : format.format(date);
}

function titleBlock(note: NotepadMeeting): string {
  // An empty string also falls through to the next date, down to the time of creation.
  const date = formatted(longDate, note.occurred_at || note.started_at || note.created_at);
  const facts = joined([date, formatDurationShort(note.duration_sec)]);
  return joined([`# ${note.title?.trim() || 'Untitled note'}`, facts], '\n');
}

/**
 * Returns the empty text itself when there is none, so a heading never stands alone.
 */
const headed = (heading: string, text: string) => text && `## ${heading}\n\n${text}`;

export const summaryMarkdown = (artifacts: Artifacts): string => headed('Summary', summaryText(artifacts).trim());

export const insightsMarkdown = (artifacts: Artifacts): string =>
  headed(
    'Key Insights',
    filledInsights(artifacts)
      .map(({ label, items }) => [`### ${label}`, ...items.map((item) => `- ${item}`)].join('\n'))
      .join('\n\n'),
  );

/**
 * Returns an array so that flatMap drops items without a title or text.
 */
function actionItemLine(item: NotepadActionItem): string[] {
  const title = actionItemTitle(item);
  if (!title) return [];
  // Only dates in the full form are used: "2026-3-5" fails the pattern and gives false, and an
  // impossible date such as "2026-13-01" gives "". `joined` leaves out both.
  const due = /^\d{4}-\d{2}-\d{2}$/.test(item.due_date ?? '') && formatted(dueDate, item.due_date);
  const detail = joined([item.assignee?.name?.trim(), due && `Due ${due}`]);
  // The dash appears only if there is an assignee or a due date, for example "- [x] Call Ana — Bo
  // · Due Mar 05, 2026", but "- [ ] Write".
  return [joined([`- [${isActionItemDone(item) ? 'x' : ' '}] ${title}`, detail], ' — ')];
}

export function actionItemsMarkdown(items: readonly NotepadActionItem[]): string {
  const lines = items.flatMap(actionItemLine);
  return lines.length ? ['## Action Items', ...lines].join('\n') : '';
}

/** Converts a note to Markdown. Empty when there is nothing to copy. */
export function noteMarkdown(
  note: NotepadMeeting,
  artifacts: Artifacts,
  actionItems: readonly NotepadActionItem[],
): string {
  // An empty outline counts as none, and the typed notes, summary and insights are used.
  const outline = outlineToMarkdown(artifacts?.outline);
  const written = outline
    ? [outline]
    : [headed('Notes', note.notes?.trim() ?? ''), summaryMarkdown(artifacts), insightsMarkdown(artifacts)];
  const blocks = joined([...written, actionItemsMarkdown(actionItems)], '\n\n');
  // The title block is never empty, as it falls back to "Untitled note", so the other blocks have
  // to decide whether there is a result.
  return blocks && `${titleBlock(note)}\n\n${blocks}`;
}
