// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { followKeys, noRows } from './loadedRows';
import { useDrawnRows } from './useDrawnRows';

const options = { startKey: () => null, toWhole: <Range,>(range: Range) => range };

function Rows({ loaded }: { loaded: typeof noRows }) {
  const { box, holder } = useDrawnRows(loaded, options);
  return (
    <div ref={box} id="box">
      <div ref={holder} />
    </div>
  );
}

it('stays where it is while a chat whose messages came after its opening is drawn again', async () => {
  const draw = pageForTest();
  const rows = followKeys(noRows, ['a', 'b', 'c'], () => aMessage({ message: 'Text' }));
  await draw(<Rows loaded={noRows} />);
  await draw(<Rows loaded={rows} />);
  const place = document.getElementById('box')?.scrollTop;
  for (let left = 5; left > 0; left -= 1) await draw(<Rows loaded={rows} />);
  expect(document.getElementById('box')?.scrollTop).toBe(place);
});
