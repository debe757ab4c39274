const squeeze = (text: string) =>
  text
    .normalize('NFD')
    .toLowerCase()
    .replace(/[\s\p{M}]/gu, '');

/** True when the name contains the typed text, regardless of spaces and accents. */
export const nameFits = (name: string, typed: string): boolean => squeeze(name).includes(squeeze(typed));
