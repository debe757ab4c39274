/*
 * Draws the search button and the menu with the less common tools in the header of the viewer. It
 * has no state: what is switched on comes in as props, and clicks go back through callbacks.
 * Without a document, the search button and the whole menu are disabled, while the children
 * between them are not affected.
 */
import { BookOpen, ExternalLink, Keyboard, Maximize, Minimize, RotateCw, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { PdfTool } from './PdfTool';

interface PdfViewerToolbarProps {
  /** True when a document is open. */
  ready: boolean;
  /**
   * Shows the search button as pressed. The same button opens and closes the search.
   */
  findOpen: boolean;
  twoPage: boolean;
  /**
   * Chooses between two icons and labels, so that the menu item names what a click will do.
   */
  fullScreen: boolean;
  /**
   * If false, the item is left out of the menu instead of being disabled.
   */
  canOpenExternally: boolean;
  onToggleFind: () => void;
  onRotate: () => void;
  /**
   * Receives the wanted state, not the current one: with `twoPage` false, a click passes true.
   */
  onTwoPage: (isOn: boolean) => void;
  onFullScreen: () => void;
  onOpenExternally: () => void;
  /**
   * Only opens the list of shortcuts. In `PdfViewer`, it is closed by its own button or with
   * Escape.
   */
  onShortcuts: () => void;
  /** Shown between the search button and the menu. */
  children?: ReactNode;
}

export function PdfViewerToolbar(props: PdfViewerToolbarProps) {
  const { ready, findOpen, twoPage, fullScreen, children } = props;
  return (
    <>
      <PdfTool
        icon={Search}
        textKey="pdf_viewer_find"
        pressed={findOpen}
        disabled={!ready}
        onClick={props.onToggleFind}
      />
      {children}
      <ActionsDropdown tooltip label={translator.__('pdf_viewer_more')} toggleProps={{ disabled: !ready }}>
        <ActionsDropdownItem
          icon={<Icon icon={RotateCw} />}
          label={translator.__('pdf_viewer_rotate')}
          onClick={props.onRotate}
        />
        <ActionsDropdownItem
          icon={<Icon icon={BookOpen} />}
          label={translator.__('pdf_viewer_two_page')}
          checked={twoPage}
          onClick={() => props.onTwoPage(!twoPage)}
        />
        <ActionsDropdownItem
          icon={<Icon icon={fullScreen ? Minimize : Maximize} />}
          label={translator.__(fullScreen ? 'pdf_viewer_exit_full_screen' : 'pdf_viewer_full_screen')}
          onClick={props.onFullScreen}
        />
        <DropdownDivider />
        {props.canOpenExternally && (
          <ActionsDropdownItem
            icon={<Icon icon={ExternalLink} />}
            label={translator.__('pdf_viewer_open_default')}
            onClick={props.onOpenExternally}
          />
        )}
        <ActionsDropdownItem
          icon={<Icon icon={Keyboard} />}
          label={translator.__('pdf_viewer_shortcuts')}
          onClick={props.onShortcuts}
        />
      </ActionsDropdown>
    </>
  );
}
