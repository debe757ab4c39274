// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { DesktopDrawer } from './DesktopDrawer';
import { DiscardChangesDialog } from './DiscardChangesDialog';
import { useDiscardGuard } from './useDiscardGuard';

/**
 * Connects the drawer, the guard and the dialog as a real page would. The drawer's `close` only
 * asks the guard, and `open` becomes false when the guard runs the callback. Any text counts as an
 * unsaved change.
 */
function Reason({ resetKey }: { resetKey: string }) {
  const [open, setOpen] = useState(true);
  const [text, setText] = useState('');
  const { requestDiscard, discardDialogProps } = useDiscardGuard(text !== '', { resetKey });
  return (
    <>
      <DesktopDrawer open={open} title="A request" close={() => requestDiscard(() => setOpen(false))}>
        <input aria-label="Reason" value={text} onChange={(event) => setText(event.currentTarget.value)} />
        <button type="button" onClick={() => setText('too late')}>
          Write
        </button>
      </DesktopDrawer>
      <DiscardChangesDialog {...discardDialogProps} />
      <output>{String(open)}</output>
    </>
  );
}

/**
 * Reads the state from the `output` element, so the result doesn't depend on how long a closed
 * drawer stays in the page.
 */
const isOpen = () => document.querySelector('output')?.textContent === 'true';
const isAsked = () => document.body.textContent?.includes('Discard changes?');
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name);
const click = (name: string) => act(async () => button(name)?.click());
const pressEscape = () =>
  act(async () => {
    // The key goes to the focused element and bubbles up from there, so the focus must already be
    // in the drawer or dialog that should react.
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    // Lets short timers that the key has started finish inside `act`, so that their updates are
    // drawn before the checks.
    await new Promise((resolve) => setTimeout(resolve, 5));
  });

it('asks before a closing drawer discards unsaved text, and keeps the text if the user clicks "Keep editing"', async () => {
  const draw = pageForTest();
  await draw(<Reason resetKey="a" />);
  // Waits for the drawer to take the focus, because the Escape key below is sent to the focused
  // element. A click from a script doesn't move the focus.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('A request'));
  await click('Write');
  await pressEscape();
  expect([isAsked(), isOpen()]).toEqual([true, true]);
  await click('Keep editing');
  expect([isAsked(), isOpen(), document.querySelector('input')?.value]).toEqual([false, true, 'too late']);

  // With a new `resetKey`, the drawer shows other content. So the question whether to discard the old text must close.
  await pressEscape();
  // Only `resetKey` changes, so the component keeps its state and the text is still there. That's
  // why the next Escape asks again.
  await draw(<Reason resetKey="b" />);
  expect([isAsked(), isOpen()]).toEqual([false, true]);

  await pressEscape();
  await click('Discard changes');
  expect(isOpen()).toBe(false);
});

// The text is empty, so the guard runs the callback at once and `open` becomes false without a
// dialog.
it('closes the drawer without a question when nothing was written', async () => {
  await pageForTest()(<Reason resetKey="a" />);
  await pressEscape();
  expect([isAsked(), isOpen()]).toEqual([false, false]);
});

it('returns the focus to the button that has opened the drawer', async () => {
  const draw = pageForTest();
  const drawWith = (open: boolean) =>
    draw(
      <>
        <button type="button">Open</button>
        <DesktopDrawer open={open} title="A request" close={() => {}} />
      </>,
    );
  await drawWith(false);
  // The button must have the focus before the drawer opens, because that is the element to which
  // the focus should return.
  button('Open')?.focus();
  await drawWith(true);
  expect(document.activeElement?.textContent).toBe('A request');
  await drawWith(false);
  // Mantine moves the focus 10 ms after closing, if it is allowed to.
  await act(async () => new Promise((resolve) => setTimeout(resolve, 20)));
  expect(document.activeElement?.textContent).toBe('Open');
});

it('focuses the heading of the area when the button that has opened the drawer no longer exists', async () => {
  const draw = pageForTest();
  const drawWith = (open: boolean, hasButton: boolean) =>
    draw(
      <main>
        <h1>Calendar</h1>
        {hasButton && <button type="button">Open</button>}
        <DesktopDrawer open={open} title="An event" close={() => {}} />
      </main>,
    );
  await drawWith(false, true);
  button('Open')?.focus();
  await drawWith(true, true);
  // The browser hides the closed drawer, which has the focus, only a moment later.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([new DOMRect()] as unknown as DOMRectList);
  // Closes the drawer and removes its button in the same step, so the focus has no button to
  // return to and must go to the heading.
  await drawWith(false, false);
  await vi.waitFor(() => expect(document.activeElement?.localName).toBe('h1'));
});
