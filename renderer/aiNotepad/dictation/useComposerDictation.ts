import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { showToast } from '../../foundation/utils/showToast';
import { dictationErrorText } from '../recording/dictationTexts';
import { beginDictation, type Dictation, type DictationPhase } from './composerDictation';

/** A shorter press is a click, after which one goes on speaking with free hands. */
const HOLD_MS = 300;

type DictationMode = 'hold' | 'toggle' | null;

interface ComposerDictationOptions {
  /** Takes each piece of text, also after the box has gone: what was said last comes late. */
  onText: (text: string) => void;
  language?: string | null;
  disabled?: boolean;
  /** Names what is being written. With another one, the dictation ends for that which it was begun for. */
  stopKey?: string | number;
}

interface Run {
  dictation: Dictation;
  stopKey: ComposerDictationOptions['stopKey'];
  onText: (text: string) => void;
}

/** Speech for a text box: hold its button and talk, or click and talk until the next click. */
export function useComposerDictation({ onText, language, disabled = false, stopKey }: ComposerDictationOptions) {
  const [phase, setPhase] = useState<DictationPhase>('idle');
  const [mode, setMode] = useState<DictationMode>(null);
  const run = useRef<Run | null>(null);
  const pressedAt = useRef<number | null>(null);
  const isShown = useRef(false);
  // The words belong to what they were spoken for, whatever stands in the box by then.
  if (run.current?.stopKey === stopKey && run.current) run.current.onText = onText;

  function begin(wanted: DictationMode): void {
    const begun: Partial<Run> = { stopKey, onText };
    const dictation = beginDictation({
      language,
      onText: (text) => begun.onText?.(text),
      onPhase(next) {
        if (next === 'idle' && run.current === begun) run.current = null;
        if (!isShown.current) return;
        setPhase(next);
        if (next === 'finishing' || next === 'idle') setMode(null);
      },
      onFailed: (reason) => showToast(dictationErrorText(reason), 'error'),
    });
    if (!dictation) return;
    run.current = Object.assign(begun, { dictation }) as Run;
    setMode(wanted);
  }

  const stop = () => void run.current?.dictation.finish();
  const cancel = () => run.current?.dictation.cancel();

  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      void run.current?.dictation.finish();
    };
  }, []);
  useEffect(() => {
    if (run.current && (disabled || run.current.stopKey !== stopKey)) void run.current.dictation.finish();
  }, [disabled, stopKey]);
  useEffect(() => {
    if (phase !== 'listening') return;
    // Escape ends the dictation, and not what lies around the box too.
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      void run.current?.dictation.finish();
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [phase]);

  function release(): void {
    if (pressedAt.current === null) return;
    const isClick = Date.now() - pressedAt.current < HOLD_MS;
    pressedAt.current = null;
    if (mode === 'hold' && isClick) setMode('toggle');
    else stop();
  }

  return {
    available: isDesktopBuild,
    phase,
    mode,
    stop,
    cancel,
    buttonProps: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        if (event.button !== 0 || disabled) return;
        event.preventDefault();
        event.currentTarget.setPointerCapture?.(event.pointerId);
        if (phase !== 'idle' && mode !== 'toggle') return;
        pressedAt.current = Date.now();
        if (phase === 'idle') begin('hold');
      },
      onPointerUp: release,
      onPointerCancel() {
        if (pressedAt.current !== null && mode === 'hold') stop();
        pressedAt.current = null;
      },
      onKeyDown(event: KeyboardEvent<HTMLElement>) {
        if (disabled || (event.key !== 'Enter' && event.key !== ' ')) return;
        event.preventDefault();
        if (event.repeat) return;
        if (phase === 'idle') begin('toggle');
        else stop();
      },
    },
  };
}

export type ComposerDictation = ReturnType<typeof useComposerDictation>;
