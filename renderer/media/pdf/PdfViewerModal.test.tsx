// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { PdfPageBar } from './PdfPageBar';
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

const unused = vi.fn();
const zoom = { scale: 1, onZoomIn: unused, onZoomOut: unused, onSetScale: unused };

it('a page number replaces the previous one when the user clicks the field or presses Enter', async () => {
  const select = vi.spyOn(HTMLInputElement.prototype, 'select');
  await pageForTest()(<PdfPageBar pageNumber={2} numPages={30} onGoToPage={unused} {...zoom} />);
  const field = document.querySelector('input');
  await act(async () => field?.click());
  expect(select).toHaveBeenCalledOnce();
  await act(async () => field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  expect(select).toHaveBeenCalledTimes(2);
});

it('the button for the next page keeps the keyboard focus on the last page', async () => {
  const goToPage = vi.fn();
  await pageForTest()(<PdfPageBar pageNumber={3} numPages={3} onGoToPage={goToPage} {...zoom} />);
  const button = document.querySelector<HTMLElement>('[aria-label="Next page"]');
  button?.focus();
  expect(document.activeElement).toBe(button);
  button?.click();
  expect(goToPage).not.toHaveBeenCalled();
});
