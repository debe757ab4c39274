// @vitest-environment jsdom
import { useRef } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { useCloseWithRow } from './useCloseWithRow';

const close = vi.fn();

function Picker() {
  const picker = useRef<HTMLDivElement>(null);
  useCloseWithRow('row', picker, true, close);
  return <div ref={picker} id="picker" />;
}

it('a picker that was opened from the context menu closes only after the pointer has been in it', async () => {
  // The row must exist before the picker is rendered, because the effect looks it up once and does
  // nothing without it.
  document.body.innerHTML = '<p id="row"></p><p id="other"></p>';
  await pageForTest()(<Picker />);
  vi.useFakeTimers();
  const moveTo = (id: string) => {
    // The hook listens on the document, so the event has to bubble. The 1000 ms that follow exceed
    // its delay of 400 ms.
    document.getElementById(id)?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    vi.advanceTimersByTime(1000);
  };
  moveTo('other');
  moveTo('picker');
  expect(close).not.toHaveBeenCalled();
  moveTo('other');
  expect(close).toHaveBeenCalledOnce();
});
