/*
 * Supplies the reactions that apply when the configuration has no usable list. The labels are
 * looked up on each call, so they follow the language set at that moment.
 */
import { translator } from '../text/translator';

export interface ConfiguredReaction {
  /** An emoji. */
  key: string;
  label: string;
  icon_url?: string;
}

const reactions: ReadonlyArray<readonly [emoji: string, labelKey: string]> = [
  ['\u{1F44D}', 'reaction_like'],
  ['\u2764\uFE0F', 'reaction_love'],
  ['\u{1F389}', 'reaction_celebrate'],
  ['\u{1F632}', 'reaction_wow'],
  ['\u{1F622}', 'reaction_sad'],
  ['\u{1F620}', 'reaction_angry'],
  ['\u{1F91D}', 'reaction_support'],
  ['\u{1F4A1}', 'reaction_insightful'],
  ['\u{1F44F}', 'reaction_applause'],
  ['\u{1F604}', 'reaction_haha'],
  ['\u{1F440}', 'reaction_taking_a_look'],
  ['\u{1F680}', 'reaction_rocket'],
  ['\u{1F4AF}', 'reaction_hundred'],
  ['\u{1F525}', 'reaction_fire'],
  ['\u2B50', 'reaction_star'],
  ['\u2705', 'reaction_acknowledged'],
  ['\u2753', 'reaction_need_clarification'],
  ['\u26A0\uFE0F', 'reaction_concern'],
  ['\u{1F44E}', 'reaction_disagree'],
  ['\u{1F5E3}\uFE0F', 'reaction_needs_discussion'],
  ['\u{1F6A8}', 'reaction_escalate'],
];

export const defaultReactions = (): ConfiguredReaction[] =>
  reactions.map(([key, labelKey]) => ({ key, label: translator.__(labelKey) }));
