// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { splitMergedCells } from './splitMergedCells';

test('a table that declares millions of merged cells gets only a few thousand cells', () => {
  const page = document.createElement('div');
  page.innerHTML = `<table><tr><td colspan="1000" rowspan="60000">a</td></tr>${'<tr><td>b</td></tr>'.repeat(100)}</table>`;
  splitMergedCells(page);
  // At most 5000 added cells join the 101 cells of the markup, which makes 5101. The merged cell
  // alone claims 60 million.
  expect(page.querySelectorAll('td').length).toBeLessThan(6000);
});
