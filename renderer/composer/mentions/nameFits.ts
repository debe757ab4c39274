const squeeze = (text: string) => text.toLowerCase().replace(/\s/g, '');

/** True when the name contains the typed text, regardless of spaces. */
export const nameFits = (name: string, typed: string): boolean => squeeze(name).includes(squeeze(typed));
