import { expect, test } from 'vitest';
import type { TextTable } from '../common/Translator';
import { englishTable } from './englishTable';
import { tableFaults } from './tableFaults';

const tables = import.meta.glob<TextTable>('./*.json', { eager: true, import: 'default' });

test('finds missing texts, wrong placeholders and other errors in a translation', () => {
  const english = { a: 'Hi {{name}}', b: 'Two\nlines', c: '{n} of $count' };
  expect(tableFaults(english, { a: '{{name}}, hallo', b: 'Zwei\nZeilen', c: '$count, {n}' })).toEqual([]);
  expect(tableFaults(english, { a: 'Hallo', b: 'Eine', d: 'x' })).toEqual([
    'a needs {{name}}',
    'b has other line breaks',
    'c is missing',
    'd English has no such text',
  ]);
});

test.each(Object.entries(tables))(
  '%s has all texts of the English version, with the same placeholders',
  (_file, table) => {
    expect(tableFaults(englishTable, table)).toEqual([]);
  },
);
