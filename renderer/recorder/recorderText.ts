import { translator } from '../foundation/text/translator';

/** Texts of the recorder name their values in single braces: "{n}m ago". */
export const recorderText = (key: string, values: Readonly<Record<string, string | number>>): string =>
  translator
    .__(key)
    .replace(/\{(\w+)\}/g, (placeholder, name) => (Object.hasOwn(values, name) ? String(values[name]) : placeholder));

/** A text with a number, which has another form for one. */
export const recorderCount = (key: string, n: number): string =>
  n === 1 ? translator.__(`${key}_one`) : recorderText(key, { n });
