import type { TextTable } from '../common/Translator';

/** One file a feature prefix, so that builders of different features never edit the same one. */
const families = import.meta.glob<TextTable>('./en-US/*.json', { eager: true, import: 'default' });

export const englishTable: TextTable = Object.assign({}, ...Object.values(families));
