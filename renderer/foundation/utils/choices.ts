import { translator } from '../text/translator';

/** Reaction names of older messages, and the stems of the server's fields for them. */
export const reactionNameMap = { superlike: 'super_like', wow: 'wow_like', yay: 'yay_like' } as const;

export const appearanceOptions = [
  { value: 'auto', title: translator.__('auto') },
  { value: 'dark', title: translator.__('dark_theme') },
  { value: 'light', title: translator.__('light_theme') },
] as const;
