import { translator } from '../foundation/text/translator';

/** Texts of the recorder name their values in single braces: "{n}m ago". */
export const recorderText = (key: string, values: Readonly<Record<string, string | number>>): string =>
  translator
    .__(key)
    .replace(/\{(\w+)\}/g, (placeholder, name) => (Object.hasOwn(values, name) ? String(values[name]) : placeholder));
