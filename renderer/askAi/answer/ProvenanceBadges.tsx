/*
 * Turns the provenance of an answer into a row of small badges. `badgesOf` picks them in a fixed
 * order, and the component then looks up the label and tooltip of each.
 */
import { BookOpen, Calculator, CircleCheck, type LucideIcon, Zap } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AskAiProvenance } from '../records/askAiRecords';
import styles from './AskAiMessage.module.css';

interface Badge {
  /** Key of the translated text. The tooltip's key has the suffix "_title". */
  label: string;
  icon: LucideIcon;
  /**
   * Replaces "{n}" in the texts. Badges without a count use 0.
   */
  count?: number;
}

function badgesOf({ kind, citation_count: cited = 0, verified_count: verified = 0 }: AskAiProvenance): Badge[] {
  const badges: Badge[] = [];
  if (kind === 'computed') badges.push({ label: 'ask_ai_badge_computed', icon: Calculator });
  else if (kind === 'live_data') badges.push({ label: 'ask_ai_badge_live', icon: Zap });
  // Citations take precedence over the kind "retrieved". With three citations, such an answer gets
  // "sourced" with the count 3, and without any it gets "retrieved". A computed answer with
  // citations has two badges.
  if (cited > 0) badges.push({ label: 'ask_ai_badge_sourced', icon: BookOpen, count: cited });
  else if (kind === 'retrieved') badges.push({ label: 'ask_ai_badge_retrieved', icon: BookOpen });
  if (verified > 0) badges.push({ label: 'ask_ai_badge_verified', icon: CircleCheck });
  return badges;
}

/** Short labels that show what an answer is based on, for example "Sourced (3)". */
export function ProvenanceBadges({ provenance }: { provenance: AskAiProvenance | undefined }) {
  // Without provenance, both counts default to 0 and no badge is shown.
  return badgesOf(provenance ?? {}).map(({ label, icon, count = 0 }) => {
    const text = (key: string) => translator.__(key).replace('{n}', String(count));
    return (
      <span key={label} className={styles.badge} title={text(`${label}_title`)}>
        <Icon icon={icon} size={14} />
        {text(label)}
      </span>
    );
  });
}
