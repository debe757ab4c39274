// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { CreateChannelModal } from '../../channels/create/CreateChannelModal';
import { closeCreateChannel, openCreateChannel } from '../../channels/createChannel';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { CreatePollModal } from './CreatePollModal';
import { closePollDialog, openPollDialog } from './pollActions';

it.each([
  ['poll', CreatePollModal, openPollDialog({ chatId: 'G5', roomId: 5 }), closePollDialog()],
  ['channel', CreateChannelModal, openCreateChannel(), closeCreateChannel()],
] as const)(
  'restores the unfinished form for a new %s after a restart, but not after the user has closed the form',
  async (_what, Form, open, close) => {
    AppNav.Set('domain', 'acme.example');
    AppNav.Set('UserID', '7');
    store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, domain: 'acme.example' }));
    // Finds the first text field of the open dialog, anew each time because show builds new
    // elements.
    const field = () =>
      document.querySelector<HTMLInputElement>('[role="dialog"] input[type="text"], [role="dialog"] input:not([type])');
    const show = async () => {
      store.dispatch(open);
      await pageForTest()(<Form />);
    };
    await show();
    await act(async () => {
      // React puts its own value setter on the input and ignores an input event if that setter has
      // already seen the value. The prototype's setter goes round it, so React notices the change
      // to 'Tea'.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field(), 'Tea');
      field()?.dispatchEvent(new Event('input', { bubbles: true }));
    });
    // Dropping the old elements makes sure that 'Tea' is read from the newly built form.
    document.body.replaceChildren();
    await show();
    expect(field()?.value).toBe('Tea');
    // Closing is what deletes the stored entry, so the same steps now give an empty field.
    store.dispatch(close);
    document.body.replaceChildren();
    await show();
    expect(field()?.value).toBe('');
  },
);
