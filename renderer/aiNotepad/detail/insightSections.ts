import { translator } from '../../foundation/text/translator';
import type { ArtifactSection } from '../records/artifactRecords';
import type { ArtifactContent } from '../state/contentState';

type Insights = Pick<ArtifactContent, 'decisions' | 'risks' | 'themes' | 'sections'>;

/** The key insights in groups: those of the note's template, else the usual three. */
export function insightSections(artifacts: Insights | null | undefined): ArtifactSection[] {
  if (!artifacts) return [];
  const { decisions, risks, themes, sections } = artifacts;
  const groups = sections?.map(({ key, label, items }) => ({ key, label, items })) ?? [
    { key: 'decisions', label: translator.__('ai_notepad_insights_decisions'), items: decisions },
    { key: 'risks', label: translator.__('ai_notepad_insights_risks'), items: risks },
    { key: 'themes', label: translator.__('ai_notepad_insights_themes'), items: themes },
  ];
  return groups.filter(({ items }) => items?.length);
}

/** An edited section goes back with all others. While one of them can't be read, none is edited: that one would be lost. */
export const hasUnreadSection = (artifacts: Pick<Insights, 'sections'> | null | undefined): boolean =>
  artifacts?.sections?.some(({ key }) => key === '') === true;
