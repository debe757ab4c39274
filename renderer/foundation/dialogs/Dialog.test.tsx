// @vitest-environment jsdom
import { act, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { handleOpenFromOutside } from '../inputGuard/openedFromOutside';
import { pageForTest } from '../testing/pageForTest';
import { Dialog } from './Dialog';
import { FormDialog } from './FormDialog';
import { isPageCovered } from './useIsTopDialog';

/**
 * Replaced whenever `Dialogs` renders, so that the test can change the state of the component from
 * outside.
 */
let openAbove = () => {};
const closeBelow = vi.fn();

function Dialogs() {
  const [isAboveOpen, setAboveOpen] = useState(false);
  openAbove = () => setAboveOpen(true);
  // In a browser, React can render between two listeners of the same key event. `flushSync` simulates this.
  const close = () => flushSync(() => setAboveOpen(false));
  // "Above" comes first in the markup but opens last. The topmost dialog is therefore the one
  // opened last, not the last one in the tree.
  return (
    <>
      <Dialog opened={isAboveOpen} onClose={close} title="Above" />
      <Dialog opened onClose={closeBelow} title="Below" />
    </>
  );
}

test('Escape closes only the topmost dialog', async () => {
  const press = () => act(async () => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })));
  await pageForTest()(<Dialogs />);
  await act(async () => openAbove());
  await press();
  // The first press has closed "Above" while the event was still being delivered. "Below" must not
  // react to that same press, although it is now the topmost dialog.
  expect(closeBelow).not.toHaveBeenCalled();
  // Each attempt presses Escape again, so `closeBelow` may run more than once. The test only needs
  // it to be called at all.
  await vi.waitFor(async () => {
    await press();
    expect(closeBelow).toHaveBeenCalled();
  });
});

// Each row lists the open dialogs from bottom to top, whether the page is free afterwards, and the
// dialogs that are left. In the second row, "card" closes, "form" stops the closing, and "picture"
// stays because it is below the form.
test.each([
  [['picture', 'card'], true, []],
  [['picture', 'form', 'card'], false, ['picture', 'form']],
])(
  'with the dialogs %j open, a click on a notification closes the topmost ones, but no form and nothing below it',
  async (dialogs, isFree, left) => {
    // The list lives in the test and not in React state, so a dialog that closes disappears only
    // when `show` draws again.
    let open = dialogs;
    const draw = pageForTest();
    const show = () =>
      draw(
        open.map((name) => {
          const close = () => {
            open = open.filter((other) => other !== name);
          };
          return <Dialog key={name} opened isPassing={name !== 'form'} onClose={close} title={name} />;
        }),
      );
    await show();
    handleOpenFromOutside();
    // Removes the closed dialogs from the page before `isPageCovered` is asked.
    await show();
    expect([open, !isPageCovered()]).toEqual([left, isFree]);
  },
);

test('a view that is opened from outside the window ends the full screen of a video, which would cover it', () => {
  // jsdom has no full screen, so both members are simulated. Like a browser, the mock clears
  // `fullscreenElement`, which also leaves no full screen behind for the next tests.
  const exitFullscreen = vi.fn(() => void Object.assign(document, { fullscreenElement: null }));
  Object.assign(document, { fullscreenElement: document.body, exitFullscreen });
  handleOpenFromOutside();
  expect(exitFullscreen).toHaveBeenCalledOnce();
});

function Asking({ onClose }: { onClose: () => void }) {
  const [isAsked, setAsked] = useState(false);
  // In a browser, the dialog is rendered before the key event has reached all listeners. `flushSync` simulates this.
  const ask = () => flushSync(() => setAsked(true));
  return (
    <>
      <input id="text" onKeyDown={ask} />
      <Dialog opened={isAsked} onClose={onClose} title="Leave?" />
    </>
  );
}

test('the press of Escape that opens a dialog does not close it, but the next press does', async () => {
  const onClose = vi.fn();
  await pageForTest()(<Asking onClose={onClose} />);
  // Creates a new event for each press, because `Dialog` recognizes the press that opened it by
  // comparing event objects. The event must bubble to reach React's listener at the root and then
  // the listeners on the window.
  const press = () => new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  act(() => void document.getElementById('text')?.dispatchEvent(press()));
  expect(onClose).not.toHaveBeenCalled();
  // Sent to the body, so the handler of the input doesn't run again and only the dialog can react.
  act(() => void document.body.dispatchEvent(press()));
  expect(onClose).toHaveBeenCalledOnce();
});

test('a dialog has the focus and its label as soon as it is rendered', async () => {
  // With `setTimeout` stopped, a focus that is set a moment later never happens. The test passes
  // only if the dialog sets it while rendering.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await pageForTest()(
    <Dialog opened onClose={() => {}} transitionProps={{ duration: 0 }} aria-label="Picture">
      <input id="name" data-autofocus />
    </Dialog>,
  );
  expect(document.activeElement?.id).toBe('name');
  expect(document.querySelector('[role="dialog"]')?.getAttribute('aria-label')).toBe('Picture');
  vi.useRealTimers();
});

test('when a dialog closes, the element that gets the focus back receives a focus event', async () => {
  const draw = pageForTest();
  const onFocus = vi.fn();
  const page = (isAsked: boolean) => (
    <>
      <button type="button" id="row" onFocus={onFocus} />
      {isAsked && (
        <Dialog opened onClose={() => {}} transitionProps={{ duration: 0 }}>
          {/* Simulates a field that takes the focus as soon as it is rendered. */}
          <input data-autofocus ref={(field) => field?.focus()} />
        </Dialog>
      )}
    </>
  );
  await draw(page(false));
  document.getElementById('row')?.focus();
  // Forgets the focus event that the test itself has just caused, so that only the returned focus
  // is counted.
  onFocus.mockClear();
  await draw(page(true));
  await draw(page(false));
  expect(document.activeElement?.id).toBe('row');
  expect(onFocus).toHaveBeenCalledOnce();
});

/** Clicks an element. As in a browser, the focus moves to the element unless a mousedown handler prevents that. */
async function clickIn(selector: string): Promise<void> {
  const target = document.querySelector<HTMLElement>(selector);
  await act(async () => {
    // `dispatchEvent` returns false if a handler has called `preventDefault`, which is how
    // `keepTextFocusOnClick` holds the focus.
    const mayMoveFocus = target?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    // A simulated mousedown doesn't move the focus, so this is done by hand. The blur comes first
    // because the target may be unable to take the focus, as with the overlay; the focus then ends
    // up on the body, as after a real click.
    if (mayMoveFocus) (document.activeElement as HTMLElement).blur();
    if (mayMoveFocus) target?.focus();
    target?.click();
  });
}

test.each([
  ['outside the dialog', '.mantine-Modal-overlay', false],
  ['on the close button', '.mantine-Modal-close', true],
])(
  'after a click %s, the text field of a form still has the focus if the user keeps editing',
  async (_where, selector, isAsked) => {
    const onClose = vi.fn();
    await pageForTest()(
      <FormDialog opened hasMuch onClose={onClose} title="Form">
        <textarea id="words" data-autofocus />
      </FormDialog>,
    );
    await clickIn(selector);
    expect(document.body.textContent?.includes('Discard changes?')).toBe(isAsked);
    // Clicks the button that is focused by default in the question, which keeps the form open. The
    // selector asks for a button because the text field is marked with `data-autofocus` too.
    if (isAsked) await clickIn('[role="dialog"] button[data-autofocus]');
    // The field has the focus again, and the form was never told to close.
    expect([document.activeElement?.id, onClose.mock.calls.length]).toEqual(['words', 0]);
  },
);

test('a setting that is saved when its field loses the focus is also saved by a click on the close button', async () => {
  const onBlur = vi.fn();
  await pageForTest()(
    <Dialog opened isPassing onClose={() => {}} title="Settings">
      <input id="days" data-autofocus onBlur={onBlur} />
    </Dialog>,
  );
  // With `isPassing`, the close button doesn't prevent the mousedown, so the field loses the focus
  // and its blur handler can save.
  await clickIn('.mantine-Modal-close');
  expect(onBlur).toHaveBeenCalledOnce();
});
