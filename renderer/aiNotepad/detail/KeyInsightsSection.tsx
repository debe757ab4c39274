/*
 * Puts together the heading, the editing controls and the content of a note's key insights.
 * `SectionEditControls` receives the insights and hands back four pieces through its render
 * function. The bar goes into the heading, the panel and the notice stand above the content, and
 * the editor, when there is one, takes the place of `KeyInsightsView`.
 */
import { Badge } from '@mantine/core';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { SectionEditControls } from '../outline/SectionEditControls';
import type { MeetingArtifacts } from '../state/contentState';
import type { ArtifactViewProps } from './artifactDisplayState';
import { hasUnparsedSection, insightSections } from './insightSections';
import { KeyInsightsView } from './KeyInsightsView';
import styles from './MeetingSections.module.css';
import { SectionHead } from './SectionHead';

interface KeyInsightsSectionProps {
  meetingId: Id;
  artifacts: MeetingArtifacts | null;
  /**
   * Only switches off `hasContent` for the editing controls. The insights and `onCopy` are passed
   * on regardless.
   */
  isReadOnly: boolean;
  /** Name of the template that decides which insights the AI writes. */
  templateName: string | null | undefined;
  onCopy?: () => void;
  /**
   * Passed on unchanged. `KeyInsightsView` reads the `artifacts` in here, not the property above,
   * so both have to belong to the same note.
   */
  viewProps: ArtifactViewProps;
}

/** Shows the key insights of a note, which the user can edit or have rewritten by the AI. */
export function KeyInsightsSection(props: KeyInsightsSectionProps) {
  const { meetingId, artifacts, isReadOnly, templateName, onCopy, viewProps } = props;
  // Used for editing and for the badge: with an empty list, `hasContent` is false and no template
  // is named, even if `templateName` is set.
  const insights = insightSections(artifacts);
  return (
    <SectionEditControls
      meetingId={meetingId}
      artifactType="key_insights"
      content={insights}
      hasContent={insights.length > 0 && !isReadOnly && !hasUnparsedSection(artifacts)}
    >
      {({ bar, panel, notice, editor }) => (
        <section id="ai-section-key_insights" aria-labelledby="ai-section-heading-key_insights">
          <SectionHead
            sectionKey="key_insights"
            label={translator.__('ai_notepad_tab_key_insights')}
            part="insights"
            onCopy={onCopy}
            mark={
              templateName &&
              insights.length > 0 && (
                <Badge
                  variant="light"
                  className={styles.template}
                  title={translateFormat('ai_notepad_insights_shaped_by', { name: templateName })}
                >
                  {templateName}
                </Badge>
              )
            }
            bar={bar}
          />
          {panel}
          {notice}
          {editor ?? <KeyInsightsView {...viewProps} />}
        </section>
      )}
    </SectionEditControls>
  );
}
