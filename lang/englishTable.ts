import type { TextTable } from '../common/Translator';

/**
 * One file a feature prefix, so that builders of different features never edit the same one. Read as texts: thousands of
 * lines of code would hold up every start.
 */
const families = import.meta.glob<string>('./en-US/*.json', { eager: true, query: '?raw', import: 'default' });

export const englishTable: TextTable = Object.assign({}, ...Object.values(families).map((text) => JSON.parse(text)));
