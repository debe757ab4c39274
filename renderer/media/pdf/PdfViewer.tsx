/*
 * Puts the whole PDF viewer together: toolbar, sidebar, pages, page bar, panels and messages. The
 * loader state comes in as a prop, and its document goes to `usePdfView`, which works on the two
 * page elements and returns the current page, zoom and commands. Buttons and keys lead to the same
 * commands. This component itself holds only the surrounding state, namely the sidebar, the open
 * panel, a warning and full-screen mode. Key presses arrive from inside the viewer, or from the
 * rest of a surrounding dialog through a separate listener.
 */
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import 'pdfjs-dist/web/pdf_viewer.css';
import { MantineThemeProvider } from '@mantine/core';
import { X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import { DownloadButton } from '../DownloadButton';
import type { ViewerDownload } from '../useViewerDownload';
import { openPdfInDefaultApp } from './openPdfInDefaultApp';
import { PdfFindBar } from './PdfFindBar';
import { PdfPageBar } from './PdfPageBar';
import { PdfShortcutList } from './PdfShortcutList';
import { PdfSidebar, type PdfSidebarTab } from './PdfSidebar';
import { PdfSidebarToggle } from './PdfSidebarToggle';
import { PdfStatusView } from './PdfStatusView';
import { PdfTool } from './PdfTool';
import styles from './PdfViewer.module.css';
import { PdfViewerToolbar } from './PdfViewerToolbar';
import type { PdfLoaderState } from './pdfDocumentLoader';
import { type PdfKeyCommand, pdfViewerKeyCommand } from './pdfViewerKeyCommand';
import { type PdfView, usePdfView } from './usePdfView';

export interface PdfViewerProps {
  state: PdfLoaderState;
  onPassword: (password: string) => void;
  title: string;
  download: ViewerDownload | null;
  onClose?: () => void;
}

/** In full-screen mode, nothing outside the viewer is visible, so menus must be rendered inside it. */
const menusInside = { components: { Menu: { defaultProps: { withinPortal: false } } } };

/**
 * Keeps `isOn` in step with the browser. It is set only by the `fullscreenchange` event and not by
 * `toggle`, because full-screen mode can also end without the button, and a request for it can
 * fail.
 */
function useFullScreen(element: React.RefObject<HTMLElement | null>, pages: React.RefObject<HTMLElement | null>) {
  const [isOn, setOn] = useState(false);
  useEffect(() => {
    const follow = () => {
      // Without the null check, a missing element would equal a missing full-screen element, and
      // the mode would count as on.
      const isNowOn = element.current !== null && document.fullscreenElement === element.current;
      setOn(isNowOn);
      // With the keyboard focus, the pages can be scrolled with the space bar and the keys of a presenter.
      if (isNowOn) pages.current?.focus({ preventScroll: true });
    };
    document.addEventListener('fullscreenchange', follow);
    return () => document.removeEventListener('fullscreenchange', follow);
  }, [element, pages]);
  const toggle = () => {
    // Leaves full-screen mode if any element is using it, and otherwise requests it for the
    // viewer.
    const change = document.fullscreenElement ? document.exitFullscreen() : element.current?.requestFullscreen();
    change?.catch((failure) => log.error('[PdfViewer/full-screen]', failure));
  };
  return { isOn, toggle };
}

/**
 * Maps key commands to the view. `escape` and `find` are not in it, because they depend on the
 * state of `PdfViewer` and are handled there. The page numbers aren't checked here: on page 5 of
 * 5, `nextPage` asks for page 6.
 */
function viewCommands(view: PdfView): Partial<Record<PdfKeyCommand, () => void>> {
  return {
    zoomIn: view.zoomIn,
    zoomOut: view.zoomOut,
    zoomReset: () => view.setScale('auto'),
    nextPage: () => view.goToPage(view.pageNumber + 1),
    previousPage: () => view.goToPage(view.pageNumber - 1),
    firstPage: () => view.goToPage(1),
    lastPage: () => view.goToPage(view.numPages),
  };
}

/**
 * Shows a PDF with its tools. Without `onClose`, it is part of another viewer, which shows the title and handles the
 * arrow keys, except in full-screen mode.
 */
export function PdfViewer({ state, onPassword, title, download, onClose }: PdfViewerProps) {
  const root = useRef<HTMLDivElement>(null);
  const container = useRef<HTMLDivElement>(null);
  const viewer = useRef<HTMLDivElement>(null);
  // Whether a menu was open when the latest key press inside the viewer began. A ref is enough,
  // since nothing on the screen depends on it.
  const hadOpenMenu = useRef(false);
  // The tab is kept while the sidebar is closed, so it opens again on the same one.
  const [sidebar, setSidebar] = useState({ isOpen: false, tab: 'pages' as PdfSidebarTab });
  const [panel, setPanel] = useState<'find' | 'shortcuts' | null>(null);
  const [warning, setWarning] = useState('');
  // Null until the document is ready. Most tools and all shortcuts except Escape depend on it.
  const doc = state.status === 'ready' ? state.doc : null;
  const view = usePdfView(doc, { container, viewer });
  const fullScreen = useFullScreen(root, container);
  const focusPages = () => container.current?.focus({ preventScroll: true });
  const isEmbedded = !onClose;
  useEffect(() => {
    // If the user has switched to this PDF with a button of the surrounding viewer, the button keeps the keyboard
    // focus, so that it can be pressed again.
    const isAround = document.activeElement?.contains(container.current);
    // Focuses the pages if the focus was on an element around them, such as the dialog or the
    // body. With its own `onClose`, the viewer takes the focus in any case.
    if (doc && (isAround || !isEmbedded)) container.current?.focus({ preventScroll: true });
  }, [doc, isEmbedded]);

  // The closed panel may have contained the focused element. Moving the focus to the pages keeps
  // the shortcuts working.
  const closePanel = () => {
    if (panel === 'find') view.closeFind();
    setPanel(null);
    focusPages();
  };
  // The bar is rendered only after this function has run, so on the first call there is no field
  // to select. If the bar is already open, its text gets selected and the next search can be typed
  // over it.
  const openFind = () => {
    setPanel('find');
    root.current?.querySelector<HTMLInputElement>('[role="search"] input')?.select();
  };
  const openExternally = () => {
    if (!doc) return;
    openPdfInDefaultApp(doc, title).catch((failure) => {
      log.error('[PdfViewer/open-externally]', failure);
      setWarning(translator.__('pdf_viewer_open_failed'));
    });
  };
  // Escape undoes one layer per press: first an open menu, then full-screen mode, then a panel,
  // and finally the viewer itself.
  const leave = (event: KeyboardEvent | globalThis.KeyboardEvent) => {
    // If none of these applies, the viewer is embedded and has nothing to close. The event is then
    // left untouched for the surrounding viewer.
    const isMine = hadOpenMenu.current || fullScreen.isOn || panel || onClose;
    if (isMine) event.preventDefault();
    // If a menu is open, Escape must close only the menu. The menu handles this key itself.
    if (hadOpenMenu.current) return;
    if (fullScreen.isOn) fullScreen.toggle();
    else if (panel) closePanel();
    else onClose?.();
  };
  const onKeyDown = (event: KeyboardEvent | globalThis.KeyboardEvent) => {
    const command = pdfViewerKeyCommand(event, isMacPlatform);
    // Handled before the check for a document, so that Escape also works while loading or after an
    // error.
    if (command === 'escape') leave(event);
    if (!command || command === 'escape' || !doc) return;
    // Returns before `preventDefault`, so that the surrounding viewer can use the arrow keys
    // itself.
    if (isEmbedded && !fullScreen.isOn && (command === 'nextPage' || command === 'previousPage')) return;
    event.preventDefault();
    if (command === 'find') openFind();
    else viewCommands(view)[command]?.();
  };
  // After a click on a button of the surrounding viewer, such as "Next file", that button has the keyboard focus.
  const onKeyAround = useEffectEvent((event: globalThis.KeyboardEvent) => {
    // Key presses inside the viewer are excluded because `onKeyDown` already gets them from React.
    // Otherwise, one press would turn two pages. Escape outside the viewer is left to the
    // surroundings.
    if (event.key !== 'Escape' && !root.current?.contains(event.target as Node)) onKeyDown(event);
  });
  // The listener is added once, on mounting. It still sees the current page and panel, because
  // `onKeyAround` is an effect event and reads the latest values. Without a dialog around the
  // viewer, nothing is added.
  useEffect(() => {
    const around = root.current?.closest<HTMLElement>('[role="dialog"]');
    const listener = (event: globalThis.KeyboardEvent) => onKeyAround(event);
    around?.addEventListener('keydown', listener);
    return () => around?.removeEventListener('keydown', listener);
  }, []);

  return (
    <MantineThemeProvider theme={menusInside}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: these are only shortcuts for the buttons inside */}
      <div
        ref={root}
        className={styles.viewer}
        // After a click on the title or an error message, the viewer gets the keyboard focus. Otherwise, the surrounding
        // dialog would get the focus, and Escape and the other shortcuts would not work.
        tabIndex={-1}
        onKeyDownCapture={() => {
          // Looked up in the capture phase, before the menu gets the key. By the time `onKeyDown`
          // runs, Escape may already have closed the menu, and the same press would close a panel
          // or the viewer too.
          hadOpenMenu.current = root.current?.querySelector('[role="menu"]') != null;
        }}
        onKeyDown={onKeyDown}
      >
        <header className={styles.head}>
          <PdfSidebarToggle
            open={sidebar.isOpen}
            disabled={!doc}
            onToggle={() => setSidebar({ ...sidebar, isOpen: !sidebar.isOpen })}
          />
          <h2 dir="auto" title={title} hidden={isEmbedded && !fullScreen.isOn}>
            {title}
          </h2>
          <PdfViewerToolbar
            ready={doc !== null}
            findOpen={panel === 'find'}
            twoPage={view.twoPage}
            fullScreen={fullScreen.isOn}
            canOpenExternally={isDesktopBuild && title !== ''}
            onToggleFind={panel === 'find' ? closePanel : openFind}
            onRotate={view.rotate}
            onTwoPage={view.setTwoPage}
            onFullScreen={fullScreen.toggle}
            onOpenExternally={openExternally}
            onShortcuts={() => setPanel('shortcuts')}
          >
            <DownloadButton download={download} />
          </PdfViewerToolbar>
          {onClose && <PdfTool icon={X} textKey="close_word" onClick={onClose} />}
        </header>
        <div className={styles.main}>
          {doc && sidebar.isOpen && (
            <PdfSidebar
              doc={doc}
              tab={sidebar.tab}
              pageNumber={view.pageNumber}
              rotation={view.rotation}
              onTabChange={(tab) => setSidebar({ ...sidebar, tab })}
              onGoToPage={view.goToPage}
              onGoToDestination={view.goToDestination}
            />
          )}
          <div className={styles.stage}>
            <div ref={container} className={styles.container} tabIndex={-1}>
              <div ref={viewer} className="pdfViewer" />
            </div>
            {state.status === 'ready' ? (
              <PdfPageBar
                pageNumber={view.pageNumber}
                numPages={view.numPages}
                scale={view.scale}
                onGoToPage={view.goToPage}
                onZoomIn={view.zoomIn}
                onZoomOut={view.zoomOut}
                onSetScale={view.setScale}
              />
            ) : (
              <PdfStatusView state={state} onPassword={onPassword} download={download} />
            )}
            {doc && panel === 'find' && <PdfFindBar count={view.findCount} onFind={view.find} onClose={closePanel} />}
            {panel === 'shortcuts' && <PdfShortcutList onClose={closePanel} />}
            {warning && (
              <p className={styles.warning} role="alert">
                {warning}
                <button type="button" aria-label={translator.__('close_word')} onClick={() => setWarning('')}>
                  <Icon icon={X} size={16} />
                </button>
              </p>
            )}
          </div>
        </div>
      </div>
    </MantineThemeProvider>
  );
}
