// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { selectQuestion } from '../../foundation/dialogs/confirmDialogSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { ConfirmDialogHost } from './ConfirmDialogHost';

it('returns the keyboard focus when a confirmation dialog is closed with Escape', async () => {
  // The button is outside the tested component, like a control elsewhere in the app that opens the
  // dialog.
  const opener = document.body.appendChild(document.createElement('button'));
  await pageForTest()(<ConfirmDialogHost />);
  expect(document.querySelector('[role=dialog]')).toBeNull();
  opener.focus();
  await act(async () => store.dispatch(confirmDialogActions.openMarkAllAsReadDialog()));
  // The focus must have moved into the dialog before Escape is pressed. Otherwise the last check
  // would pass even if the focus had never left the button.
  await vi.waitFor(() => expect(document.activeElement?.closest('[role=dialog]')).not.toBeNull());
  await act(async () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});

it('closes a confirmation dialog about a chat when the user opens another chat', async () => {
  await pageForTest()(<ConfirmDialogHost />);
  // The chat is selected before the question is asked, so that G5 is the chat that the host
  // remembers. This is repeated for each question, because `leave` has switched to G6.
  const ask = (question: ReturnType<typeof confirmDialogActions.openMarkAllAsReadDialog>) => {
    store.dispatch(navigationSliceActions.selectChat('G5'));
    store.dispatch(question);
  };
  const leave = () => act(async () => void store.dispatch(navigationSliceActions.selectChat('G6')));
  // This question is about messages of the open chat, so leaving that chat must withdraw it.
  await act(async () => ask(confirmDialogActions.openDeleteMessagesDialog(['5_1', '5_2'])));
  await leave();
  expect(selectQuestion(store.getState())).toBeNull();
  await act(async () => ask(confirmDialogActions.openMarkAllAsReadDialog()));
  await leave();
  // Marking everything as read doesn't depend on the open chat, so this question must survive the
  // same switch.
  expect(selectQuestion(store.getState())?.kind).toBe('markAllAsRead');
});
