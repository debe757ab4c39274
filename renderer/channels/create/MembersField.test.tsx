// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { chatService } from '../../server/chatService/chatService';
import { channelsActions } from '../channelsSlice';
import { CreateChannelModal } from './CreateChannelModal';

it('when the user closes the import of members, the search for people gets the keyboard focus', async () => {
  vi.spyOn(chatService, 'listMemberImportSources').mockResolvedValue({ rooms: [] } as never);
  Element.prototype.scrollIntoView = vi.fn();
  store.dispatch(channelsActions.channelsConfigLoaded({ memberCopyAvailable: true }));
  await pageForTest()(<CreateChannelModal />);
  await act(async () => document.querySelector<HTMLElement>('input[value=copy]')?.click());
  const back = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Back');
  back?.focus();
  expect(document.activeElement).toBe(back);
  await act(async () => back?.click());
  expect(document.activeElement?.getAttribute('placeholder')).toBe('Add people');
});
