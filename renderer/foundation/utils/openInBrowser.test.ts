// @vitest-environment jsdom
import { notifications } from '@mantine/notifications';
import { expect, it, vi } from 'vitest';
import { platform } from '../platform/platform';
import { openInBrowser } from './openInBrowser';

it('shows a message when no program can open the address', async () => {
  const shown = vi.spyOn(notifications, 'show');
  // Only the first call is set to succeed. The second gets its own rejection below, so the single
  // toast counted at the end must come from the failure.
  const opened = vi.spyOn(platform.shell, 'openExternal').mockResolvedValueOnce();
  await openInBrowser('https://acme.example.com/');
  expect(shown).not.toHaveBeenCalled();
  opened.mockRejectedValueOnce(new Error('no program'));
  await openInBrowser('https://acme.example.com/');
  expect(shown).toHaveBeenCalledOnce();
});

it('lets the host process open links to other programs, such as phone numbers', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  await openInBrowser('tel:+4930123');
  // "tel:" is neither a web nor a mail address, so it takes the window.open path even in a desktop
  // build.
  expect(opened).toHaveBeenCalledWith('tel:+4930123', '_blank', 'noopener');
});
