// @vitest-environment jsdom
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { PdfPageBar } from './PdfPageBar';
import { PdfViewer } from './PdfViewer';
import { PdfViewerModal } from './PdfViewerModal';

/**
 * Vitest moves `vi.mock` above the imports, so a function used by the mock must be hoisted as
 * well. The tests share it, and calls from earlier tests still count.
 */
const showPage = vi.hoisted(() => vi.fn());
// The PDF library doesn't start in jsdom.
vi.mock('./usePdfView', () => ({ usePdfView: () => ({ pageNumber: 1, numPages: 5, scale: 1, goToPage: showPage }) }));

// Sends Escape from the element that would have the focus after such a click. Without the
// `tabIndex` of the viewer, this would be an element outside it, and the key would not reach its
// handler.
it('Escape closes the viewer after a click on the message that the PDF could not be loaded', async () => {
  const close = vi.fn();
  const state = { status: 'error', fault: 'missing' } as const;
  await pageForTest()(
    <PdfViewerModal state={state} title="Plan" download={null} onPassword={vi.fn()} onClose={close} />,
  );
  // jsdom doesn't move the focus on a click. A browser focuses the closest element that can have it.
  const focused = document.querySelector('[role="alert"]')?.closest('[tabindex]');
  await act(async () => focused?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  // Exactly once, so the dialog must not close in addition to the viewer.
  expect(close).toHaveBeenCalledOnce();
});

it('in the drive, the arrow keys turn the pages of a PDF only in full-screen mode', async () => {
  const state = { status: 'ready', doc: {} as PDFDocumentProxy } as const;
  await pageForTest()(<PdfViewer state={state} title="Plan" download={null} onPassword={vi.fn()} />);
  const viewer = document.querySelector('header')?.parentElement;
  // `dispatchEvent` returns false if a handler called `preventDefault`. The result is therefore
  // true when the viewer has used the key for itself.
  const isUsed = () =>
    !viewer?.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true, cancelable: true }));
  expect(isUsed()).toBe(false);
  // The full-screen element is set by hand, and the event then makes the viewer read it.
  Object.assign(document, { fullscreenElement: viewer });
  await act(async () => document.dispatchEvent(new Event('fullscreenchange')));
  expect(isUsed()).toBe(true);
  // The mocked view is on page 1, so the arrow key asks for page 2. A single call proves that the
  // first press, before full-screen mode, did nothing.
  expect(showPage).toHaveBeenCalledExactlyOnceWith(2);
  // Entering full-screen mode must also have focused the container around the pages.
  expect(document.activeElement?.querySelector('.pdfViewer')).not.toBeNull();
});

// The key starts at a button beside the viewer and bubbles up to the dialog, where the viewer
// listens. End then leads to page 5, the last one of the mocked view.
it('the shortcuts also work after a click on a button of the drive, such as "Next file"', async () => {
  const state = { status: 'ready', doc: {} as PDFDocumentProxy } as const;
  await pageForTest()(
    <div role="dialog">
      <button type="button">Next file</button>
      <PdfViewer state={state} title="Plan" download={null} onPassword={vi.fn()} />
    </div>,
  );
  document.querySelector('button')?.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }));
  expect(showPage).toHaveBeenLastCalledWith(5);
});

const unused = vi.fn();
const zoom = { scale: 1, onZoomIn: unused, onZoomOut: unused, onSetScale: unused };

// Nothing is typed here, so Enter doesn't change the page. It only selects the number again, which
// makes the second call of `select`.
it('a page number replaces the previous one when the user clicks the field or presses Enter', async () => {
  const select = vi.spyOn(HTMLInputElement.prototype, 'select');
  await pageForTest()(<PdfPageBar pageNumber={2} numPages={30} onGoToPage={unused} {...zoom} />);
  const field = document.querySelector('input');
  await act(async () => field?.click());
  expect(select).toHaveBeenCalledOnce();
  await act(async () => field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  expect(select).toHaveBeenCalledTimes(2);
});

// On page 3 of 3, the button must still accept the focus, which a button with `disabled` would
// not, and a click on it must do nothing.
it('the button for the next page keeps the keyboard focus on the last page', async () => {
  const goToPage = vi.fn();
  await pageForTest()(<PdfPageBar pageNumber={3} numPages={3} onGoToPage={goToPage} {...zoom} />);
  const button = document.querySelector<HTMLElement>('[aria-label="Next page"]');
  button?.focus();
  expect(document.activeElement).toBe(button);
  button?.click();
  expect(goToPage).not.toHaveBeenCalled();
});
