// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import * as keptTextFocus from '../../foundation/inputGuard/keptTextFocus';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as service from '../../server/chatService/composerExtras';
import { ScheduledMessagesPanel } from './ScheduledMessagesPanel';
import { openScheduledPanel } from './scheduledActions';

// Installed once for all tests in this file, before the panel is first rendered.
guardInput();

const { dispatch, getState } = store;
/**
 * Far in the future, so the messages are not yet due whenever the tests run.
 */
const AT = '2100-01-01T08:00:00Z';
/**
 * A scheduled message in the server's format. The ID also determines the text, for example
 * "Message 1".
 */
const message = (id: number, status: string, error: string | null = null) => ({
  id,
  room_id: 5,
  body: `Message ${id}`,
  send_at: AT,
  status,
  error,
});
/**
 * Despite the cast, this is null once the row has gone, and a later test relies on that.
 */
const row = (id: number) => document.querySelector<HTMLElement>(`[data-scheduled-id="${id}"]`) as HTMLElement;
const buttons = (id: number) => [...row(id).querySelectorAll('button')].map(({ textContent }) => textContent);
/**
 * Searches the whole row, so it also finds "Save" and "Cancel" in the editor while the message is
 * being edited.
 */
const button = (id: number, text: string) =>
  [...row(id).querySelectorAll('button')].find(({ textContent }) => textContent === text) as HTMLButtonElement;
const panel = () => document.querySelector<HTMLElement>('[data-testid="scheduled-panel"]');
/**
 * Sends Escape. The event bubbles, so handlers on surrounding elements such as the panel receive
 * it too.
 */
const press = (element: Element | null) =>
  act(async () => void element?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));

/**
 * The response is prepared before the panel opens, so that loading the list finds it. has_more is
 * true in every test, which makes the note about further messages appear.
 */
async function open(...items: object[]) {
  vi.spyOn(service, 'listScheduledMessages').mockResolvedValue({ scheduled_messages: items, has_more: true } as never);
  dispatch(openScheduledPanel({ chatId: 'G5', roomId: 5 }));
  await pageForTest()(<ScheduledMessagesPanel />);
}

beforeEach(() => {
  // jsdom has no CSS.escape. The names used here need no escaping, so they are returned unchanged.
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

it('shows no buttons for a scheduled message that is being sent, and "Copy text" only for a failed one', async () => {
  await open(message(1, 'scheduled'), message(2, 'sending'), message(3, 'failed', 'You left the room.'));
  expect([1, 2, 3].map(buttons)).toEqual([
    ['Edit', 'Send now', 'Cancel'],
    [],
    ['Edit', 'Send now', 'Copy text', 'Cancel'],
  ]);
  expect(row(3).textContent).toContain('You left the room.');
  expect(panel()?.textContent).toContain('You have more than 100 scheduled messages here');
  // This request never finishes, so message 3 stays busy while the buttons are checked.
  vi.spyOn(service, 'sendScheduledMessageNow').mockReturnValue(new Promise(() => {}));
  await act(async () => button(3, 'Send now').click());
  // Only "Copy text" stays enabled, because it doesn't depend on the running request.
  expect(['Edit', 'Send now', 'Copy text', 'Cancel'].map((text) => button(3, text).disabled)).toEqual([
    true,
    true,
    false,
    true,
  ]);
});

it('Escape in the editor of a scheduled message keeps the edited text, which can then be saved', async () => {
  await open(message(1, 'scheduled'));
  // Simulates the composer, which keeps keyboard focus when the user clicks a button.
  document.body.insertAdjacentHTML('beforeend', '<textarea id="writing"></textarea>');
  document.getElementById('writing')?.focus();
  // The editor takes the focus by itself only if this returns true. The check below then finds the
  // focus in the editor and no longer in the textarea.
  vi.spyOn(keptTextFocus, 'hasKeptTextFocus').mockReturnValue(true);
  await act(async () => button(1, 'Edit').click());
  const input = document.getElementById('scheduled-edit-text-1') as HTMLElement;
  expect([input.textContent, document.activeElement]).toEqual(['Message 1', input]);
  // jsdom doesn't edit text when keys are pressed, so the test changes the content and reports it
  // with an input event.
  await act(async () => {
    input.textContent = 'Better';
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  });
  // Escape inside the editor must neither close the panel nor discard the edit.
  await press(input);
  expect(getState().scheduled.editing?.text).toBe('Better');
  const update = vi.spyOn(service, 'updateScheduledMessage');
  update.mockResolvedValue({ scheduled_message: { ...message(1, 'scheduled'), body: 'Better' } } as never);
  await act(async () => button(1, 'Save').click());
  // Only the text has changed, so no new time is sent.
  expect(update).toHaveBeenCalledWith('t', 1, { body: 'Better', sendAt: undefined });
  // With the editor closed after saving, the same key on the panel does close it.
  await press(panel());
  expect(panel()).toBeNull();
});

it('after the user has edited a scheduled message, the next letters go to the composer', async () => {
  // jsdom calculates no layout and reports no rectangles, which makes each element look invisible.
  // Here, elements count as visible while they are in the document.
  vi.spyOn(Element.prototype, 'getClientRects').mockImplementation(function rects(this: Element) {
    return (this.isConnected ? [{}] : []) as never;
  });
  document.body.insertAdjacentHTML('beforeend', '<textarea id="editableDiv"></textarea>');
  document.getElementById('editableDiv')?.focus();
  await open(message(1, 'scheduled'));
  // The key goes to whichever element has the focus at that moment, as with a real keyboard.
  const type = (key: string) =>
    act(async () => void document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  const click = (text: string) =>
    act(async () => {
      // click() sends only the click event. A real mouse click starts with these two, and detail 1
      // marks it as a single click.
      for (const name of ['pointerdown', 'mousedown']) {
        button(1, text).dispatchEvent(new MouseEvent(name, { detail: 1, bubbles: true }));
      }
      button(1, text).click();
    });
  await click('Edit');
  document.getElementById('scheduled-edit-text-1')?.focus();
  // The letter is typed in the editor, which "Cancel" then removes. The next letter has to reach
  // the composer and must not be held back because of the closed editor.
  await type('a');
  await click('Cancel');
  await type('b');
  expect(document.activeElement?.id).toBe('editableDiv');
});

it('does not send the next message if the user clicks "Send now" again just after the first one has disappeared', async () => {
  // Without layout, jsdom reports empty rectangles. Now the events, whose position is 0, 0 by
  // default, lie within the rectangle of each element.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 100, 100));
  await open(message(1, 'scheduled'), message(2, 'scheduled'));
  const send = vi.spyOn(service, 'sendScheduledMessageNow');
  send.mockResolvedValue({ scheduled_message: message(1, 'sent') } as never);
  // The reload never finishes, so row 1 can disappear only because of the response to "Send now".
  vi.spyOn(service, 'listScheduledMessages').mockReturnValue(new Promise(() => {}));
  // The time stands still, so that a slow test computer doesn't delay the second click.
  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValue(now);
  const click = async (id: number) => {
    for (const type of ['pointerdown', 'pointerup', 'click']) {
      const event = new MouseEvent(type, { detail: 1, bubbles: true, cancelable: true });
      // An event's timeStamp is read-only and would follow the real clock. It is overridden to
      // match the stopped time.
      Object.defineProperty(event, 'timeStamp', { value: now });
      await act(async () => void button(id, 'Send now').dispatchEvent(event));
    }
  };
  await click(1);
  expect(row(1)).toBeNull();
  // No time has passed since row 1 disappeared, so this click on the next row must be ignored.
  await click(2);
  // The second argument of each call is the message ID, so only message 1 was sent.
  expect(send.mock.calls.map(([, id]) => id)).toEqual([1]);
});
