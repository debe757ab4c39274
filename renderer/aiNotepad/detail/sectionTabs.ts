import { translator } from '../../foundation/text/translator';
import { outlineHeadings } from '../outline/outlineTools';
import type { NotepadOutline } from '../records/artifactRecords';

export interface SectionTab {
  /** "note", "summary", "key_insights", "action_items", or "h:" and the id of a heading of the outline. */
  key: string;
  label: string;
  sectionId: string;
}

const HEADING = 'h:';
export const headingIdOf = (key: string): string | null => (key.startsWith(HEADING) ? key.slice(HEADING.length) : null);

/**
 * True when the Redux store can keep the tab in `detailTab`. This value stays the same when another note is opened, so
 * it can't be a heading, which only this note has.
 */
export const isReportable = (key: string): boolean => headingIdOf(key) === null;

export const sectionLinkId = (key: string): string => `ai-section-link-${key.replace(/[^\w-]/g, '_')}`;

const OUTLINE = 'ai-section-outline';
const tab = (key: string, label: string, sectionId = `ai-section-${key}`): SectionTab => ({
  key,
  label: translator.__(label),
  sectionId,
});

export function outlineTabs(outline: NotepadOutline): SectionTab[] {
  const headings = outlineHeadings(outline).map(({ id, text }) => ({
    key: `${HEADING}${id}`,
    label: text,
    sectionId: OUTLINE,
  }));
  const summary = outline.blocks[0]?.kind === 'summary' ? [tab('summary', 'ai_notepad_tab_summary', OUTLINE)] : [];
  return [...summary, ...headings, tab('action_items', 'ai_notepad_tab_action_items')];
}

export const plainTabs = ({ hasNote, hasAiSections }: { hasNote: boolean; hasAiSections: boolean }): SectionTab[] => [
  ...(hasNote ? [tab('note', 'ai_notepad_note_label')] : []),
  ...(hasAiSections
    ? [
        tab('summary', 'ai_notepad_tab_summary'),
        tab('key_insights', 'ai_notepad_tab_key_insights'),
        tab('action_items', 'ai_notepad_tab_action_items'),
      ]
    : []),
];
