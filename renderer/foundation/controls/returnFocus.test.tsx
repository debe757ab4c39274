// @vitest-environment jsdom
import { act, useRef } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { useFocusAfterAction } from './useFocusAfterAction';
import { useReturnFocus } from './useReturnFocus';

/**
 * The hook lives inside the panel, so it mounts and unmounts together with the input that takes
 * the focus.
 */
function Panel() {
  useReturnFocus();
  return <input />;
}

it('returns the focus to the button that opened a panel, even if the button is still disabled when the panel closes', async () => {
  const draw = pageForTest();
  const page = (isOpen: boolean) => (
    <>
      <button type="button">Files</button>
      {isOpen && <Panel />}
    </>
  );
  await draw(page(false));
  const opener = document.querySelector('button') as HTMLButtonElement;
  opener.focus();
  await draw(page(true));
  await act(async () => document.querySelector('input')?.focus());
  // A disabled button can't take the focus, so an attempt at the moment of closing fails and the
  // focus stays on the body.
  opener.disabled = true;
  await draw(page(false));
  expect(document.activeElement).toBe(document.body);
  opener.disabled = false;
  // Nothing is rendered after the button is enabled again, so the hook itself has to keep trying.
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});

/**
 * Each ID is one row. `busy` disables all the buttons, as during an action, and a shorter `ids`
 * removes the row that was handled.
 */
function Invitations({ ids, busy }: { ids: number[]; busy?: boolean }) {
  const list = useRef<HTMLDivElement>(null);
  const keepFocus = useFocusAfterAction(list, list);
  return (
    <>
      <input />
      <div ref={list} {...keepFocus}>
        {ids.map((id) => (
          <button key={id} type="button" disabled={busy}>
            Yes
          </button>
        ))}
      </div>
    </>
  );
}

it('does not move the focus to the next row’s button if the user has clicked elsewhere during the action', async () => {
  const draw = pageForTest();
  await draw(<Invitations ids={[1, 2]} />);
  const input = document.querySelector('input') as HTMLInputElement;
  await act(async () => document.querySelector('button')?.focus());
  await draw(<Invitations ids={[1, 2]} busy />);
  await act(async () => input.focus());
  await draw(<Invitations ids={[2]} />);
  // Puts the focus on the body, which looks the same as a focus lost with a removed button. The
  // next render then gives the hook an opportunity to move it wrongly: it must remember that the
  // user had already left the list.
  input.blur();
  await draw(<Invitations ids={[2]} />);
  expect(document.activeElement).toBe(document.body);
});
