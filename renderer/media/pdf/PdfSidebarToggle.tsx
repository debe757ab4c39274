import { ActionIcon } from '@mantine/core';
import { PanelLeft } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';

interface PdfSidebarToggleProps {
  open: boolean;
  disabled: boolean;
  onToggle: () => void;
}

/** A narrow window has no room for the sidebar. */
export function PdfSidebarToggle({ open, disabled, onToggle }: PdfSidebarToggleProps) {
  const label = translator.__(open ? 'pdf_viewer_hide_sidebar' : 'pdf_viewer_show_sidebar');
  return (
    <ActionIcon
      variant={open ? 'light' : 'subtle'}
      size="lg"
      visibleFrom="sm"
      disabled={disabled}
      aria-pressed={open}
      aria-label={label}
      title={label}
      onClick={onToggle}
    >
      <Icon icon={PanelLeft} />
    </ActionIcon>
  );
}
