// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { simplifyTables } from './simplifyTables';

// These lines have no text, so only their elements can keep the tables apart.
test.each(['<p></p>', '<h2></h2>', '<ul><li></li></ul>', '<blockquote></blockquote>', '<pre>\n\n</pre>'])(
  'two tables stay separate when a note with the empty line %j between them is opened',
  (line) => {
    // Two cells in the row keep the table from counting as layout, which would be replaced by its
    // content.
    const table = '<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>';
    const page = new DOMParser().parseFromString(`${table}${line}${table}`, 'text/html');
    simplifyTables(page);
    expect(page.querySelectorAll('table')).toHaveLength(2);
  },
);
