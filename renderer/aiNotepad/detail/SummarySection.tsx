/*
 * Joins the summary's heading, its editing controls and its text into one section.
 * `SectionEditControls` gets the current text and hands back the pieces to place: tools for the
 * heading, a panel, a notice and possibly an editor.
 */
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { SectionEditControls } from '../outline/SectionEditControls';
import type { MeetingArtifacts } from '../state/contentState';
import type { ArtifactViewProps } from './artifactDisplayState';
import { SectionHead } from './SectionHead';
import { SummaryView, summaryText } from './SummaryView';

interface SummarySectionProps {
  meetingId: Id;
  artifacts: MeetingArtifacts | null;
  /**
   * Reported to the controls as having no content, just like an empty summary.
   */
  isReadOnly: boolean;
  onCopy?: () => void;
  viewProps: ArtifactViewProps;
}

/** Shows the summary of a note, which the user can edit or have rewritten by the AI. */
export function SummarySection({ meetingId, artifacts, isReadOnly, onCopy, viewProps }: SummarySectionProps) {
  // The same function supplies the text in `SummaryView`, so the user edits the text that was on
  // display. An editor, when there is one, takes the place of that view.
  const summary = summaryText(artifacts);
  return (
    <SectionEditControls
      meetingId={meetingId}
      artifactType="summary"
      content={summary}
      hasContent={summary !== '' && !isReadOnly}
    >
      {({ bar, panel, notice, editor }) => (
        <section id="ai-section-summary" aria-labelledby="ai-section-heading-summary">
          <SectionHead
            sectionKey="summary"
            label={translator.__('ai_notepad_tab_summary')}
            part="summary"
            onCopy={onCopy}
            bar={bar}
          />
          {panel}
          {notice}
          {editor ?? <SummaryView {...viewProps} />}
        </section>
      )}
    </SectionEditControls>
  );
}
