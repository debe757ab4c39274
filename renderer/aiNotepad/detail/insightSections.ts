import { translator } from '../../foundation/text/translator';
import type { ArtifactSection } from '../records/artifactRecords';
import type { ArtifactContent } from '../state/contentState';

type Insights = Pick<ArtifactContent, 'decisions' | 'risks' | 'themes' | 'sections'>;

/** Returns the insight sections of the note's template. Without a template these are decisions, risks and themes. */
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

/**
 * True when an insight section couldn't be parsed. No insight section can be edited then, because saving replaces all
 * of them and would delete that section.
 */
export const hasUnparsedSection = (artifacts: Pick<Insights, 'sections'> | null | undefined): boolean =>
  artifacts?.sections?.some(({ key }) => key === '') === true;
