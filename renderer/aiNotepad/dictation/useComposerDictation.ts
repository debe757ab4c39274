import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { platform } from '../../foundation/platform/platform';
import { showToast } from '../../foundation/utils/showToast';
import { dictationErrorText } from '../recording/dictationTexts';
import { beginDictation, type Dictation, type DictationPhase } from './composerDictation';

/** Milliseconds. A shorter press is a click: dictation then runs until the next click. */
const HOLD_MS = 300;

type DictationMode = 'hold' | 'toggle' | null;

interface ComposerDictationOptions {
  /** Called for each piece of text. The last words can arrive after the text field has closed. */
  onText: (text: string) => void;
  language?: string | null;
  disabled?: boolean;
  /**
   * Identifies the text that is being edited. When the user switches to another text, dictation stops, and the last
   * words still go to the earlier text.
   */
  stopKey?: string | number;
}

interface Run {
  dictation: Dictation;
  stopKey: ComposerDictationOptions['stopKey'];
  onText: (text: string) => void;
}

/** Dictation for a text field. The user either holds the button while speaking, or clicks to start and stop. */
export function useComposerDictation({ onText, language, disabled = false, stopKey }: ComposerDictationOptions) {
  const [phase, setPhase] = useState<DictationPhase>('idle');
  const [mode, setMode] = useState<DictationMode>(null);
  const run = useRef<Run | null>(null);
  const pressedAt = useRef<number | null>(null);
  const isShown = useRef(false);
  // While the user stays in the text in which dictation began, its latest `onText` receives the words. After a switch,
  // the last words still go to that text.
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
  const leave = () => run.current?.dictation.leave();
  const cancel = () => run.current?.dictation.cancel();

  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      run.current?.dictation.leave();
    };
  }, []);
  useEffect(() => {
    if (run.current && (disabled || run.current.stopKey !== stopKey)) run.current.dictation.leave();
  }, [disabled, stopKey]);
  useEffect(() => {
    if (phase !== 'listening') return;
    // Escape stops only the dictation, and doesn't close the dialog around the text field.
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      void run.current?.dictation.finish();
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [phase]);
  const isRunning = phase !== 'idle';
  useEffect(() => {
    if (!isRunning) return;
    // Otherwise, the microphone would stay on after the user has closed the window or locked the screen.
    const subscriptions = ['hide', 'screenlock'].map((event) =>
      platform.ipc.on(event, () => run.current?.dictation.leave()),
    );
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [isRunning]);

  function release(): void {
    if (pressedAt.current === null) return;
    const isClick = Date.now() - pressedAt.current < HOLD_MS;
    pressedAt.current = null;
    if (mode === 'hold' && isClick) setMode('toggle');
    else if (mode === 'hold') stop();
    else leave();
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
        else leave();
      },
    },
  };
}

export type ComposerDictation = ReturnType<typeof useComposerDictation>;
