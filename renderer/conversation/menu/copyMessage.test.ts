// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import * as clipboard from '../../foundation/utils/copyToClipboard';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { copyMessage } from './copyMessage';

it('copies a star between numbers as a star, not as italics', async () => {
  const copy = vi.spyOn(clipboard, 'copyTextAndHtmlToClipboard').mockResolvedValue(undefined as never);
  await copyMessage(aMessage({ message: '5*3*2 **boxes**' }));
  expect(copy).toHaveBeenCalledExactlyOnceWith('5*3*2 **boxes**', '<p>5*3*2 <strong>boxes</strong></p>');
});
