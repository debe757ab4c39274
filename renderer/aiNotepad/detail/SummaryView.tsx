/*
 * Finds the text of a note's summary and shows it, or a placeholder that explains why there is
 * none. The checks run in a fixed order: offline, failed, generating, unavailable, and finally
 * empty text.
 */
import { translator } from '../../foundation/text/translator';
import type { MeetingArtifacts } from '../state/contentState';
import { type ArtifactViewProps, artifactDisplayState } from './artifactDisplayState';
import { FailedPlaceholder, GeneratingPlaceholder, OfflinePlaceholder, TextPlaceholder } from './artifactPlaceholders';
import { NoteMarkdown } from './NoteMarkdown';

/** Returns the summary, including the users' corrections. */
export function summaryText(artifacts: Pick<MeetingArtifacts, 'summary' | 'outline'> | null | undefined): string {
  // Summary blocks of the outline take precedence over the separate summary. Two blocks "A" and
  // "B" become two paragraphs with an empty line between them.
  const shown = artifacts?.outline?.blocks.filter(({ kind }) => kind === 'summary') ?? [];
  if (shown.length) return shown.map(({ text }) => text).join('\n\n');
  const content: unknown = artifacts?.summary?.content;
  // Older servers send the summary as a list of paragraphs.
  return Array.isArray(content) ? content.join('\n\n') : typeof content === 'string' ? content : '';
}

export function SummaryView(props: ArtifactViewProps) {
  const { artifacts, artifactStatus, isOnline = true, onRegenerateArtifact } = props;
  // Comes first, because a missing summary would otherwise look as if it were still being written.
  // A summary that is already loaded stays readable offline.
  if (!isOnline && !artifacts?.summary)
    return <OfflinePlaceholder text={translator.__('ai_notepad_summary_offline')} />;
  const face = artifactDisplayState(props);
  if (face === 'failed' && artifactStatus)
    return <FailedPlaceholder status={artifactStatus} isOnline={isOnline} onRetry={onRegenerateArtifact} />;
  if (face === 'generating') return <GeneratingPlaceholder text={translator.__('ai_notepad_generating_summary')} />;
  if (face === 'unavailable') return <TextPlaceholder text={translator.__('ai_notepad_summary_unavailable')} />;
  const text = summaryText(artifacts);
  // Text made up only of spaces or line breaks counts as empty.
  return text.trim() ? <NoteMarkdown text={text} /> : <TextPlaceholder text={translator.__('ai_notepad_no_summary')} />;
}
