// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { focusReturned, useReturnedRow } from './returnedRow';

/**
 * The button IDs equal the row IDs, so the callback can find a returned row and the assertions can
 * read which one has the focus.
 */
function List({ ids }: { ids: string[] }) {
  useReturnedRow('note', (id) => document.getElementById(id)?.focus());
  return ids.map((id) => (
    <button key={id} id={id} type="button">
      {id}
    </button>
  ));
}

const focused = () => document.activeElement?.id;

beforeEach(() => {
  // Elements have no size in jsdom, and elements without a size count as hidden. So this test gives each element a
  // size.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never);
  document.body.innerHTML = '<input id="search"><div class="kv-toaster"><button id="undo">Undo</button></div>';
});

it('when the user restores a row with "Undo", focuses the row, unless the user has already moved the focus elsewhere', async () => {
  const draw = pageForTest();
  await draw(<List ids={['a']} />);
  document.getElementById('undo')?.focus();
  // Called before row "b" exists, as after an undo. The focus is still on the button in the
  // toaster, so it may move once the row is drawn.
  focusReturned('note', 'b');
  await draw(<List ids={['a', 'b']} />);
  await vi.waitFor(() => expect(focused()).toBe('b'));

  document.getElementById('search')?.focus();
  focusReturned('note', 'a');
  // Waits for a frame and a little longer, because a focus that must not move gives nothing to
  // wait for. Checking at once could miss a late move.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 5)));
  expect(focused()).toBe('search');
});
