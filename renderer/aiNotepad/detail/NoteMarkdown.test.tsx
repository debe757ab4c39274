// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { NoteMarkdown } from './NoteMarkdown';

// Plain Markdown would turn the single line break into a space, and skipping HTML would drop the
// `<br>` in the table cell.
it('keeps the line breaks of a text that the AI has written', async () => {
  await pageForTest()(
    <NoteMarkdown text={'**Date:** 3 March\n**Time:** 10:00\n\n| Who |\n| --- |\n| Ines<br>Tom |'} />,
  );
  expect(document.querySelector('p')?.innerHTML).toContain('3 March<br>');
  expect(document.querySelector('td')?.innerHTML).toBe('Ines<br>Tom');
});
