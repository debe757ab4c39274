import { Drawer } from '@mantine/core';
import { ArrowLeft, SquareArrowOutUpRight } from 'lucide-react';
import { type ReactNode, type Ref, useLayoutEffect, useRef } from 'react';
import { FocusAtOnce, leavesKeys } from '../dialogs/Dialog';
import { useIsTopDialog } from '../dialogs/useIsTopDialog';
import { translator } from '../text/translator';
import controls from './controls.module.css';
import styles from './DesktopDrawer.module.css';
import { hasLostFocus } from './hasLostFocus';
import { Icon } from './Icon';

interface DesktopDrawerProps {
  open: boolean;
  title: string;
  /** The person wants to leave it. It never closes by itself, so that they can be asked first. */
  close: () => void;
  back?: () => void;
  /** The same thing in the browser. */
  browser?: { label: string; open: () => void };
  /** What scrolls. */
  bodyRef?: Ref<HTMLDivElement>;
  children?: ReactNode;
}

/** The title has the focus when nothing inside asks for it: a key pressed too early must not press a button there. */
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

/** Details and forms beside what they belong to. What is in it stays as it is while it is closed. */
export function DesktopDrawer({ open, title, close, back, browser, bodyRef, children }: DesktopDrawerProps) {
  const isTop = useIsTopDialog(open);
  const place = useRef<HTMLSpanElement>(null);
  /** Opened from another app, it has nobody to give the focus back to: the app that it stands in takes it. */
  const takeLostFocus = () => {
    const app = place.current?.closest('main');
    if (!app || !hasLostFocus()) return;
    app.tabIndex = -1;
    app.focus({ preventScroll: true });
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
        closeOnEscape={isTop}
        zIndex={190}
        classNames={{ inner: styles.inner, overlay: styles.overlay, content: styles.content }}
      >
        <Drawer.Overlay backgroundOpacity={0.2} {...leavesKeys} />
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
            <Drawer.CloseButton size="var(--size-control)" aria-label={translator.__('close_word')} {...leavesKeys} />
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
