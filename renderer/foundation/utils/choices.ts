import { translator } from '../text/translator';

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
