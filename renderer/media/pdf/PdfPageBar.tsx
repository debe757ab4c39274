/*
 * Draws the bar with the page controls and the zoom controls of the PDF viewer. It keeps neither
 * the page nor the zoom itself: both come in as props, and each button, menu item or typed number
 * only calls a callback, after which the new values have to come back as props. The one piece of
 * local state is the text being typed into the page field, which hides the real page number until
 * it is confirmed.
 */
import { ChevronDown, ChevronUp, Minus, Plus } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { translator } from '../../foundation/text/translator';
import styles from './PdfBars.module.css';
import { PdfTool } from './PdfTool';
import { PDF_ZOOM_STEPS } from './pdfZoomSteps';

interface PdfPageBarProps {
  pageNumber: number;
  numPages: number;
  scale: number;
  onGoToPage: (pageNumber: number) => void;
  onZoomIn: () => void;
  onZoomOut: () => void;
  /** Called with "page-width", "page-fit", "page-actual" or a number such as "1.5". */
  onSetScale: (scale: string) => void;
}

/**
 * Turns a zoom factor into a rounded label, so 1.25 becomes "125%". The current zoom and the fixed
 * steps in the menu both use it and therefore look alike.
 */
const percent = (scale: number) => `${Math.round(scale * 100)}%`;

/**
 * The keys are the exact strings that go to `onSetScale`, and the values are the text keys of
 * their labels. The menu shows them in this order.
 */
const fits = {
  'page-width': 'pdf_viewer_fit_width',
  'page-fit': 'pdf_viewer_fit_page',
  'page-actual': 'pdf_viewer_actual_size',
};

function PageField({ pageNumber, numPages, onGoToPage }: PdfPageBarProps) {
  /** The page number while the user is typing it. Null otherwise. */
  const [typed, setTyped] = useState<string | null>(null);
  // Runs on Enter and whenever the field loses the focus. If nothing was typed or the field was
  // emptied, the parsed value is NaN and the page stays as it is. `min` and `max` don't stop a
  // typed number, so with 30 pages, 99 is passed on as 99.
  const go = () => {
    const wanted = Number.parseInt(typed ?? '', 10);
    if (!Number.isNaN(wanted)) onGoToPage(wanted);
    // Lets the field show `pageNumber` again. It also makes the blur after Enter harmless, because
    // `go` then finds nothing typed and doesn't jump a second time.
    setTyped(null);
  };
  return (
    <input
      type="number"
      className={styles.page}
      min={1}
      max={Math.max(numPages, 1)}
      aria-label={translator.__('pdf_viewer_page_number')}
      value={typed ?? pageNumber}
      // The number is always selected. Otherwise, on page 2, typing 15 would make it 215.
      onClick={({ currentTarget }) => currentTarget.select()}
      onChange={({ target }) => setTyped(target.value)}
      onKeyDown={({ key, currentTarget }: KeyboardEvent<HTMLInputElement>) => {
        if (key !== 'Enter') return;
        go();
        currentTarget.select();
      }}
      onBlur={go}
    />
  );
}

export function PdfPageBar(props: PdfPageBarProps) {
  const { pageNumber, numPages, scale, onGoToPage, onSetScale } = props;
  return (
    <div className={styles.pages}>
      <PdfTool
        icon={ChevronUp}
        textKey="previous_page"
        disabled={pageNumber <= 1}
        onClick={() => onGoToPage(pageNumber - 1)}
      />
      <PdfTool
        icon={ChevronDown}
        textKey="next_page"
        disabled={pageNumber >= numPages}
        onClick={() => onGoToPage(pageNumber + 1)}
      />
      <PageField {...props} />
      <span>/ {numPages}</span>
      <hr />
      <PdfTool icon={Minus} textKey="pdf_viewer_zoom_out" onClick={props.onZoomOut} />
      <ActionsDropdown
        tooltip
        direction="up"
        label={translator.__('pdf_viewer_zoom_level')}
        toggleClassName={styles.scale}
        toggleContent={percent(scale)}
      >
        {Object.entries(fits).map(([fit, textKey]) => (
          <ActionsDropdownItem key={fit} label={translator.__(textKey)} onClick={() => onSetScale(fit)} />
        ))}
        <DropdownDivider />
        {PDF_ZOOM_STEPS.map((step) => (
          <ActionsDropdownItem key={step} label={percent(step)} onClick={() => onSetScale(String(step))} />
        ))}
      </ActionsDropdown>
      <PdfTool icon={Plus} textKey="pdf_viewer_zoom_in" onClick={props.onZoomIn} />
    </div>
  );
}
