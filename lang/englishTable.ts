import type { TextTable } from '../common/Translator';

/**
 * The English texts, with one file for each feature. They are imported as strings, because parsing them as code would
 * delay every start.
 */
const families = import.meta.glob<string>('./en-US/*.json', { eager: true, query: '?raw', import: 'default' });

export const englishTable: TextTable = Object.assign({}, ...Object.values(families).map((text) => JSON.parse(text)));
