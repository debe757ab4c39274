// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { guardInput } from '../foundation/inputGuard/guardInput';
import { store } from '../foundation/store/store';
import * as toasts from '../foundation/utils/showToast';
import { createViewOpener } from './createViewOpener';
import { navigationSliceActions } from './navigationSlice';

guardInput();

/**
 * The key press bubbles, so a listener on the document or window also gets it, as with real
 * typing.
 */
const write = () => {
  document.body.innerHTML = '<textarea></textarea>';
  document.querySelector('textarea')?.focus();
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
};

/**
 * Both actions are needed, because the team info panel covers the conversation only in a narrow
 * window. `placeOf` ignores this panel, so this case tests the check for a covered conversation
 * alone.
 */
const cover = () => {
  store.dispatch(navigationSliceActions.setNarrow(true));
  store.dispatch(navigationSliceActions.setTeamInfoPanelVisible(true));
};

test.each([
  ['nothing', () => {}, true],
  ['typing', write, false],
  ['opening another app', () => store.dispatch(navigationSliceActions.toggleDrivePanel(true)), false],
  ['opening a panel that covers the chat', cover, false],
  ['opening another chat', () => store.dispatch(navigationSliceActions.selectChat('G6')), false],
])(
  'opens a requested view when it has loaded, but only if the user has done nothing else meanwhile: %s',
  (_what, happen, isOpened) => {
    const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    const open = vi.fn();
    store.dispatch(navigationSliceActions.resetStates());
    store.dispatch(navigationSliceActions.selectChat('G5'));
    // Remembers "G5 showChatNavigationPanel" as the place, so it must run before `happen`. Opening
    // the drive, for example, then gives "G5 showDrivePanel".
    const bringUp = createViewOpener(store.getState);
    happen();
    bringUp('Ops', open);
    expect([open.mock.calls.length, toast.mock.calls.length]).toEqual(isOpened ? [1, 0] : [0, 1]);
    // Presses "Open" in the message. If the view has opened directly, there is no message and the
    // optional chaining skips this, so `open` must have run exactly once either way.
    toast.mock.calls[0]?.[2]?.action?.onClick();
    expect(open).toHaveBeenCalledOnce();
  },
);
