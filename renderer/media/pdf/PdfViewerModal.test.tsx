// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { PdfViewerModal } from './PdfViewerModal';

// The PDF library doesn't start in jsdom.
vi.mock('./usePdfView', () => ({ usePdfView: () => ({}) }));

it('Escape closes the viewer after a click on the message that the PDF could not be loaded', async () => {
  const close = vi.fn();
  const state = { status: 'error', fault: 'missing' } as const;
  await pageForTest()(
    <PdfViewerModal state={state} title="Plan" download={null} onPassword={vi.fn()} onClose={close} />,
  );
  // jsdom doesn't move the focus on a click. A browser focuses the closest element that can have it.
  const focused = document.querySelector('[role="alert"]')?.closest('[tabindex]');
  await act(async () => focused?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect(close).toHaveBeenCalledOnce();
});
