/*
 * Shows the sidebar with two tabs, one for page thumbnails and one for the outline. The chosen tab
 * belongs to the parent, which receives clicks through `onTabChange`. Only the list of the chosen
 * tab is mounted, so thumbnails are drawn anew after a visit to the other tab.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { translator } from '../../foundation/text/translator';
import { PdfOutline } from './PdfOutline';
import styles from './PdfSidebar.module.css';
import { PdfThumbnailList } from './PdfThumbnailList';

export type PdfSidebarTab = 'pages' | 'contents';

interface PdfSidebarProps {
  doc: PDFDocumentProxy;
  tab: PdfSidebarTab;
  pageNumber: number;
  /**
   * The rotation chosen in the viewer, in degrees. Only the thumbnails need it.
   */
  rotation: number;
  onTabChange: (tab: PdfSidebarTab) => void;
  onGoToPage: (pageNumber: number) => void;
  /**
   * A destination is either a name defined in the PDF or an explicit array, as in PDF.js.
   */
  onGoToDestination: (destination: string | unknown[]) => void;
}

const tabs = { pages: 'pdf_viewer_pages_tab', contents: 'pdf_viewer_contents_tab' };

export function PdfSidebar(props: PdfSidebarProps) {
  const { doc, tab, pageNumber, rotation, onTabChange, onGoToPage, onGoToDestination } = props;
  return (
    <aside className={styles.sidebar}>
      <div className={styles.tabs}>
        {(['pages', 'contents'] as const).map((each) => (
          <button key={each} type="button" aria-pressed={each === tab} onClick={() => onTabChange(each)}>
            {translator.__(tabs[each])}
          </button>
        ))}
      </div>
      {tab === 'pages' ? (
        <PdfThumbnailList doc={doc} pageNumber={pageNumber} rotation={rotation} onGoToPage={onGoToPage} />
      ) : (
        <PdfOutline doc={doc} pageNumber={pageNumber} onGoToDestination={onGoToDestination} />
      )}
    </aside>
  );
}
