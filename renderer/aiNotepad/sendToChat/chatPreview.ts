/*
 * Turns the stored note, artifacts and action items into the plain values that the preview shows,
 * and then tells which sections have content. Both functions are pure. `filledSections` works on
 * the finished preview, so a section counts as filled by what would be shown, not by what is
 * stored.
 */
import { summaryText } from '../detail/SummaryView';
import { formatDurationShort } from '../noteText/formatDurationShort';
import { actionItemTitle, filledInsights, isActionItemDone, joined } from '../noteText/noteMarkdown';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { ArtifactSection } from '../records/artifactRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import { type ChatSection, chatSections } from '../records/sharingRecords';
import type { MeetingArtifacts } from '../state/contentState';

interface PreviewItem {
  id: string;
  title: string;
  detail: string;
  isDone: boolean;
}

export interface ChatPreview {
  title: string;
  subtitle: string;
  summary: string;
  insights: ArtifactSection[];
  actionItems: PreviewItem[];
}

export function chatPreview(
  note: Partial<NotepadMeeting> | null,
  artifacts: MeetingArtifacts | null,
  actionItems: readonly NotepadActionItem[],
): ChatPreview {
  return {
    title: note?.title?.trim() ?? '',
    subtitle: joined([note?.date_label?.trim(), formatDurationShort(note?.duration_sec)]),
    summary: summaryText(artifacts).trim(),
    insights: filledInsights(artifacts),
    actionItems: actionItems.flatMap((item) => {
      // An item without a title is dropped by returning an empty array to `flatMap`. If no item
      // has a title, the whole section counts as empty.
      const title = actionItemTitle(item);
      const detail = joined([item.assignee?.name?.trim(), item.due_label?.trim()]);
      return title ? { id: item.id, title, detail, isDone: isActionItemDone(item) } : [];
    }),
  };
}

export function filledSections({ summary, insights, actionItems }: ChatPreview): ChatSection[] {
  // The summary is already trimmed, so one of only spaces is '' here and counts as empty. The
  // result follows the order of `chatSections`.
  const isFilled = { summary: summary !== '', insights: insights.length > 0, action_items: actionItems.length > 0 };
  return chatSections.filter((section) => isFilled[section]);
}
