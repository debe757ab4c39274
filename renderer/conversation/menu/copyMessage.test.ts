// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import * as clipboard from '../../foundation/utils/copyToClipboard';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { copyMessage } from './copyMessage';

// Each row has a name, the message and the expected HTML. The plain text must remain the unchanged
// Markdown source.
it.each([
  ['a star between numbers as a star, not as italics', '5*3*2 **boxes**', '<p>5*3*2 <strong>boxes</strong></p>'],
  ['a list item as its bubble shows it', '- >100 chairs', '<ul>\n<li>&gt;100 chairs</li>\n</ul>'],
])('copies %s', async (_case, message, html) => {
  // Replaces the write to the clipboard, so the test sees both formats without needing a real
  // clipboard.
  const copy = vi.spyOn(clipboard, 'copyTextAndHtmlToClipboard').mockResolvedValue(undefined as never);
  await copyMessage(aMessage({ message }));
  expect(copy).toHaveBeenLastCalledWith(message, html);
});
