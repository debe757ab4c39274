import type { TextTable } from '../common/Translator';

export const englishTable: TextTable = {};
