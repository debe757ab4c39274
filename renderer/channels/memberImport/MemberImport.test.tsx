// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { chatService } from '../../server/chatService/chatService';
import { MemberImport } from './MemberImport';

it('when a list of people has been read, the keyboard focus moves from the clicked button to the result', async () => {
  const rows = [{ status: 'ready', person: { id: 1, name: 'Lena Fischer' } }];
  vi.spyOn(chatService, 'readMemberList').mockResolvedValue({ rows } as never);
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // `paste` and `copy` are set explicitly, so the test doesn't depend on the settings in the
  // store.
  await pageForTest()(
    <MemberImport purpose="room" layout="modal" paste copy={false} onUse={vi.fn()} onClose={vi.fn()} />,
  );
  const list = document.querySelector('textarea');
  // React remembers the last value set through the element's own `value` property and ignores an
  // input event without a change. The setter of the prototype bypasses that memory, so `onChange`
  // runs.
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(list, 'Lena');
    list?.dispatchEvent(new Event('input', { bubbles: true }));
  });
  const read = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Read the list');
  // `click()` doesn't move the focus, so the button is focused first. When the review replaces it,
  // the focus falls back to the body, and that is the condition under which `MemberImport` focuses
  // its section.
  await act(async () => {
    read?.focus();
    read?.click();
  });
  const section = document.querySelector('section');
  // Proves that the review is shown, so the focus check below doesn't pass or fail on the earlier
  // panel.
  expect(section?.textContent).toContain('Use 1 person');
  expect(document.activeElement).toBe(section);
});
