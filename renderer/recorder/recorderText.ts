import { translator } from '../foundation/text/translator';

/** Fills placeholders in single braces, such as "{n}m ago". For double braces, use `translateFormat`. */
export const recorderText = (key: string, values: Readonly<Record<string, string | number>>): string =>
  translator
    .__(key)
    .replace(/\{(\w+)\}/g, (placeholder, name) => (Object.hasOwn(values, name) ? String(values[name]) : placeholder));

/** Returns a text with a number, for example "3 captures". The singular has the key `${key}_one`. */
export const recorderCount = (key: string, n: number): string =>
  n === 1 ? translator.__(`${key}_one`) : recorderText(key, { n });
