import { Drawer } from '@mantine/core';
import { ArrowLeft, SquareArrowOutUpRight } from 'lucide-react';
import { type ReactNode, type Ref, useLayoutEffect, useRef } from 'react';
import { FocusAtOnce, keepTextFocusOnClick } from '../dialogs/Dialog';
import { isInClosedDialog, useIsTopDialog } from '../dialogs/useIsTopDialog';
import { translator } from '../text/translator';
import controls from './controls.module.css';
import styles from './DesktopDrawer.module.css';
import { hasLostFocus } from './hasLostFocus';
import { Icon } from './Icon';

interface DesktopDrawerProps {
  open: boolean;
  title: string;
  /**
   * Called when the user wants to close the drawer. The drawer stays open until `open` is false, so that the caller can
   * first ask about unsaved changes.
   */
  close: () => void;
  back?: () => void;
  /** Adds a button that opens the same content in the browser. */
  browser?: { label: string; open: () => void };
  /** The element of the drawer that scrolls. */
  bodyRef?: Ref<HTMLDivElement>;
  children?: ReactNode;
}

/**
 * Focuses the title, so that a key pressed too early doesn't trigger a button. An element with `data-autofocus` gets
 * the focus instead.
 */
function TitleTakesFocus() {
  const mark = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const title = mark.current?.closest('[role="dialog"]')?.querySelector<HTMLElement>(`.${styles.title}`);
    const isWanted = !mark.current?.closest('[role="dialog"]')?.querySelector('[data-autofocus]');
    if (!title || !isWanted) return undefined;
    title.setAttribute('data-autofocus', '');
    return () => title.removeAttribute('data-autofocus');
  }, []);
  return <span ref={mark} hidden />;
}

/** A panel at the right edge for details and forms. Its content stays mounted while it is closed. */
export function DesktopDrawer({ open, title, close, back, browser, bodyRef, children }: DesktopDrawerProps) {
  const isTop = useIsTopDialog(open);
  const place = useRef<HTMLSpanElement>(null);
  /**
   * Called when the drawer has closed. If the button that opened the drawer no longer exists or is hidden, for example
   * because the user has cancelled this event, the heading of the area gets the focus. The `main` element must not get
   * it: from then on, each click in a list would focus `main`, and Page Down would no longer scroll the list.
   */
  const takeLostFocus = () => {
    const heading = place.current?.closest('main')?.querySelector('h1');
    if (!heading || !(isInClosedDialog() || hasLostFocus())) return;
    heading.tabIndex = -1;
    heading.focus({ preventScroll: true });
  };
  return (
    <>
      <span ref={place} hidden />
      <Drawer.Root
        opened={open}
        onClose={close}
        onExitTransitionEnd={() => setTimeout(takeLostFocus)}
        position="right"
        size={440}
        keepMounted
        // `FocusAtOnce` returns the focus. Mantine would move it into the closing drawer.
        returnFocus={false}
        closeOnEscape={isTop}
        zIndex={190}
        classNames={{ inner: styles.inner, overlay: styles.overlay, content: styles.content }}
      >
        <Drawer.Overlay backgroundOpacity={0.2} {...keepTextFocusOnClick} />
        <Drawer.Content>
          <Drawer.Header className={styles.head}>
            {back && (
              <button
                type="button"
                className={controls.iconButton}
                title={translator.__('drawer_back')}
                aria-label={translator.__('drawer_back')}
                onClick={back}
              >
                <Icon icon={ArrowLeft} />
              </button>
            )}
            <Drawer.Title className={styles.title} tabIndex={-1}>
              {title}
            </Drawer.Title>
            {browser && (
              <button
                type="button"
                className={controls.iconButton}
                title={browser.label}
                aria-label={browser.label}
                onClick={browser.open}
              >
                <Icon icon={SquareArrowOutUpRight} />
              </button>
            )}
            <Drawer.CloseButton
              size="var(--size-control)"
              aria-label={translator.__('close_word')}
              {...keepTextFocusOnClick}
            />
          </Drawer.Header>
          <Drawer.Body ref={bodyRef} className={styles.body}>
            {children}
          </Drawer.Body>
          {open && (
            <>
              <TitleTakesFocus />
              <FocusAtOnce />
            </>
          )}
        </Drawer.Content>
      </Drawer.Root>
    </>
  );
}
