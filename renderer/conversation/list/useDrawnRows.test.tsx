// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { followKeys, noRows } from './loadedRows';
import { useDrawnRows } from './useDrawnRows';

/**
 * A null start key opens the list at its end, and no notices need to be kept together.
 */
const options = { startKey: () => null, toWhole: <Range,>(range: Range) => range };

function Rows({ loaded }: { loaded: typeof noRows }) {
  const { box, holder } = useDrawnRows(loaded, options);
  return (
    <div ref={box} id="box">
      <div ref={holder} />
    </div>
  );
}

it('keeps the scroll position when messages arrive in a chat that was empty at first', async () => {
  const draw = pageForTest();
  const keys = ['a', 'b', 'c'];
  await draw(<Rows loaded={noRows} />);
  const receive = () => draw(<Rows loaded={followKeys(noRows, [...keys], () => aMessage({ message: 'Text' }))} />);
  await receive();
  // Replacing the empty range may shift scrollTop by a pixel, so the position is read only after
  // the first messages are drawn.
  const place = document.getElementById('box')?.scrollTop;
  for (const key of ['d', 'e', 'f']) {
    await receive();
    keys.push(key);
  }
  // The hook shifts scrollTop whenever it replaces its range, so replacing it again for later
  // messages would change this value.
  expect(document.getElementById('box')?.scrollTop).toBe(place);
});
