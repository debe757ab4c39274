/*
 * Decides whether the insights or a placeholder is shown. The checks run in order of precedence
 * and the first match wins, so moving one changes what the user sees when several apply.
 */
import { translator } from '../../foundation/text/translator';
import { InsightItems } from '../controls/InsightItems';
import { type ArtifactViewProps, artifactDisplayState } from './artifactDisplayState';
import { FailedPlaceholder, GeneratingPlaceholder, OfflinePlaceholder, TextPlaceholder } from './artifactPlaceholders';
import { insightSections } from './insightSections';
import styles from './KeyInsightsView.module.css';

export function KeyInsightsView(props: ArtifactViewProps) {
  const { artifacts, artifactStatus, isOnline = true, onRegenerateArtifact } = props;
  const groups = insightSections(artifacts);
  // Comes before the display state, so without insights the offline text wins over a failure or a
  // running generation. Insights that are already there skip this check.
  if (!isOnline && !groups.length)
    return <OfflinePlaceholder text={translator.__('ai_notepad_key_insights_offline')} />;
  const face = artifactDisplayState(props);
  // A failure without a status falls through, and the groups or the text for an empty list are
  // shown instead.
  if (face === 'failed' && artifactStatus)
    return <FailedPlaceholder status={artifactStatus} isOnline={isOnline} onRetry={onRegenerateArtifact} />;
  if (face === 'generating')
    return <GeneratingPlaceholder text={translator.__('ai_notepad_generating_key_insights')} />;
  if (face === 'unavailable') return <TextPlaceholder text={translator.__('ai_notepad_key_insights_unavailable')} />;
  if (!groups.length) return <TextPlaceholder text={translator.__('ai_notepad_no_key_insights')} />;
  return groups.map(({ key, label, items }) => (
    <div key={key} className={styles.group}>
      <h4 dir="auto">{label}</h4>
      <InsightItems items={items} />
    </div>
  ));
}
