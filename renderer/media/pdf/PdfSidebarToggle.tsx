import { PanelLeft } from 'lucide-react';
import styles from './PdfSidebar.module.css';
import { PdfTool } from './PdfTool';

interface PdfSidebarToggleProps {
  open: boolean;
  disabled: boolean;
  onToggle: () => void;
}

/** Shows or hides the sidebar. CSS hides this button in narrow windows, which have no room for a sidebar. */
export function PdfSidebarToggle({ open, disabled, onToggle }: PdfSidebarToggleProps) {
  return (
    <PdfTool
      icon={PanelLeft}
      textKey={open ? 'pdf_viewer_hide_sidebar' : 'pdf_viewer_show_sidebar'}
      className={styles.toggle}
      pressed={open}
      disabled={disabled}
      onClick={onToggle}
    />
  );
}
