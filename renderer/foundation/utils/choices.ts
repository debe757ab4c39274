import { translator } from '../text/translator';

/** Reaction names of older messages, and the stems of the server's fields for them. */
export const reactionNameMap = { superlike: 'super_like', wow: 'wow_like', yay: 'yay_like' } as const;

/** A choice whose title is in the language of the moment: lists are made before the page's language is known. */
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
