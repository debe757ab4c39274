const squeeze = (text: string) => text.toLowerCase().replace(/\s/g, '');

/** Whether a name fits what was typed of it, wherever either has its spaces. */
export const nameFits = (name: string, typed: string): boolean => squeeze(name).includes(squeeze(typed));
