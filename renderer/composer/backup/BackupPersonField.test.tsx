// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { PickedPerson } from '../composerSlice';
import { BackupPersonField } from './BackupPersonField';

const ana = { id: 9, name: 'Ana Bell', avatarUrl: '' };

/**
 * Plays the owner of the field: the picked person lives in its state, so a pick really replaces
 * the search with the chip. The query and results are fixed, so nothing is searched.
 */
function Composer() {
  const [person, setPerson] = useState<PickedPerson | null>(null);
  const nothing = () => {};
  return (
    <div data-composer="text">
      <BackupPersonField
        id="backup"
        person={person}
        open={!person}
        query="ana"
        results={[ana]}
        searching={false}
        error={null}
        onOpen={nothing}
        onClose={nothing}
        onQuery={nothing}
        onRetry={nothing}
        onPick={setPerson}
        onClear={() => setPerson(null)}
      />
      <textarea id="text" defaultValue="The key is missing" />
    </div>
  );
}

it('returns to the message after a person was chosen, so that Enter sends it instead of removing the person', async () => {
  guardInput();
  // jsdom does no layout and would return no rectangles for an element. One fake rectangle lets
  // elements count as rendered where code checks this.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never);
  await pageForTest()(<Composer />);
  const text = document.getElementById('text');
  // Dispatching a mouse event doesn't move focus in jsdom, so the click into the message is
  // imitated by this event and a separate focus call.
  text?.dispatchEvent(new MouseEvent('mousedown', { detail: 1, bubbles: true }));
  text?.focus();
  const found = [...document.querySelectorAll<HTMLElement>('[role="option"], button')].find((each) =>
    each.textContent?.includes(ana.name),
  );
  await act(async () => found?.click());
  // Shows that the pick went through. Without this, the focus check could pass simply because
  // nothing happened.
  expect(document.getElementById('backup-remove')).not.toBeNull();
  expect(document.activeElement).toBe(text);
});
