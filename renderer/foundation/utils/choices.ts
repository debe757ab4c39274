import { translator } from '../text/translator';

/** The oldest message format has other names for these reactions, for example in the field `super_like_user_id`. */
export const reactionNameMap = { superlike: 'super_like', wow: 'wow_like', yay: 'yay_like' } as const;

/**
 * Translates the title only when it is read, because the choices are created before the language of the page is known.
 */
export const translatedChoice = <Value extends string>(value: Value, titleKey: string) => ({
  value,
  get title(): string {
    return translator.__(titleKey);
  },
});

export const appearanceOptions = [
  translatedChoice('auto', 'auto'),
  translatedChoice('dark', 'dark_theme'),
  translatedChoice('light', 'light_theme'),
];
