/*
 * Offers the copy and share buttons of an answer and reports the result of copying. Each action
 * first builds the text and HTML from the element that is displayed at the time of the click, then
 * hands them to the parent's callback. Copying runs through the states "copying" and then "copied"
 * or "failed", and a ref keeps a second copy from starting meanwhile. Sharing includes the sources
 * and doesn't touch these states.
 */
import { Menu } from '@mantine/core';
import { Check, ChevronDown, Copy, Share2 } from 'lucide-react';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import type { CopiedAnswer } from './AskAiMessage';
import styles from './AskAiMessage.module.css';
import { type CopySource, copyAnswerText } from './copyAnswerText';

const DONE_MS = 2500;

interface AskAiCopyMenuProps {
  /** The element that contains the displayed answer. */
  contentRef: RefObject<HTMLElement | null>;
  fallbackText: string;
  sources: readonly CopySource[];
  /** The company's domain, which completes relative links in copied text. */
  domain: string;
  /**
   * Without this callback, the copy button is disabled and the menu with further options is left
   * out.
   */
  onCopy?: (answer: CopiedAnswer) => void | Promise<void>;
  onShare?: (answer: CopiedAnswer) => void;
}

/** Buttons to copy an answer, with or without its sources, and to share it in a chat. */
export function AskAiCopyMenu({ contentRef, fallbackText, sources, domain, onCopy, onShare }: AskAiCopyMenuProps) {
  const [state, setState] = useState<'idle' | 'copying' | 'copied' | 'failed'>('idle');
  // A ref changes at once, whereas a new state is visible only after the next render. Two quick
  // clicks could otherwise both start copying.
  const isCopying = useRef(false);
  const timer = useRef<number>(undefined);
  const isShown = useRef(true);
  useEffect(() => {
    // Set again here, not just initially, because React's strict mode runs the cleanup and then
    // the effect once more in development.
    isShown.current = true;
    return () => {
      isShown.current = false;
      clearTimeout(timer.current);
    };
  }, []);
  const build = (listed: readonly CopySource[]) =>
    copyAnswerText(contentRef.current, fallbackText, listed, translator.__('ask_ai_sources'), domain);

  async function copy(listed: readonly CopySource[]): Promise<void> {
    if (isCopying.current || !onCopy) return;
    isCopying.current = true;
    // A timer left from the previous copy would otherwise set the state to "idle" in the middle of
    // this one.
    clearTimeout(timer.current);
    setState('copying');
    try {
      const answer = build(listed);
      // The `catch` below turns this into the state "failed", so an empty answer never reaches
      // `onCopy`.
      if (!answer.text) throw new Error('Nothing to copy');
      await onCopy(answer);
      if (isShown.current) {
        setState('copied');
        // Only success disappears by itself, after 2.5 seconds. A failure stays visible until the
        // next attempt.
        timer.current = window.setTimeout(() => setState('idle'), DONE_MS);
      }
    } catch {
      setState('failed');
    } finally {
      // Also runs after a failure, so that the user can try again.
      isCopying.current = false;
    }
  }

  /** Used instead of `disabled`, because a disabled button would lose the keyboard focus. */
  const isBusy = state === 'copying';
  const copyLabel = translator.__('ask_ai_copy_answer');
  const optionsLabel = translator.__('ask_ai_copy_options');
  return (
    <>
      <button
        type="button"
        className={styles.action}
        title={copyLabel}
        aria-label={copyLabel}
        disabled={!onCopy}
        aria-disabled={isBusy}
        onClick={() => void copy([])}
      >
        <Icon icon={state === 'copied' ? Check : Copy} size={16} />
      </button>
      {sources.length > 0 && onCopy && (
        <Menu position="top-start">
          <Menu.Target>
            <button
              type="button"
              className={styles.action}
              title={optionsLabel}
              aria-label={optionsLabel}
              aria-disabled={isBusy}
            >
              <Icon icon={ChevronDown} size={14} />
            </button>
          </Menu.Target>
          <Menu.Dropdown>
            <Menu.Item onClick={() => void copy(sources)}>{translator.__('ask_ai_copy_with_sources')}</Menu.Item>
          </Menu.Dropdown>
        </Menu>
      )}
      <span role="status" className={state === 'failed' ? styles.failed : undefined}>
        {state === 'copied' && translator.__('ask_ai_copy_done')}
        {state === 'failed' && translator.__('ask_ai_copy_failed')}
      </span>
      {onShare && (
        <button type="button" className={styles.action} onClick={onSingleClick(() => onShare(build(sources)))}>
          <Icon icon={Share2} size={14} />
          {translator.__('ask_ai_share_to_chat')}
        </button>
      )}
    </>
  );
}
