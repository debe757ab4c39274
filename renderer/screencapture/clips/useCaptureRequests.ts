import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import type { CaptureOrigin, ClipsPanelControls } from './useClipsPanelControls';

type Capture = (origin: CaptureOrigin) => unknown;

/** Captures that need a screen, and therefore wait until the list of screens is loaded. */
const NEED_A_SCREEN = ['clips.captureVideo', 'clips.captureScreen'];

/**
 * Starts the captures that were requested outside the panel, for example by a shortcut. Requests during another capture
 * are dropped, because a late start would surprise the user.
 */
export function useCaptureRequests(controls: ClipsPanelControls, captures: Record<string, Capture>): void {
  const { props, engine, busy, replyTarget, showPanelError } = controls;
  const { pendingCapture, onCaptureIntentConsumed } = props;
  const { screens, isRecording, initializeSources } = engine;
  const handled = useRef<number | null>(null);
  const pending = useRef<string | null>(null);
  const pendingTarget = useRef<typeof replyTarget.current>(null);
  const refreshedFor = useRef(0);
  const [count, setCount] = useState(0);

  const take = useEffectEvent(({ requestId, action, sendTo }: NonNullable<typeof pendingCapture>) => {
    if (handled.current === requestId) return;
    handled.current = requestId;
    pending.current = action;
    pendingTarget.current = sendTo ?? null;
    onCaptureIntentConsumed();
    setCount((current) => current + 1);
  });
  useEffect(() => {
    if (pendingCapture) take(pendingCapture);
  }, [pendingCapture]);

  const findScreens = async (action: string) => {
    if (refreshedFor.current === count) return;
    refreshedFor.current = count;
    const found = await initializeSources();
    if (found?.length || pending.current !== action || refreshedFor.current !== count) return;
    pending.current = null;
    log.info('[Clips] shortcut dropped — no screen source after refresh', action);
    // Null means that the screens couldn't be listed. `initializeSources` has then already set an error.
    if (found) showPanelError(translator.__('clips_no_screen_source'));
  };

  const run = useEffectEvent(() => {
    const action = pending.current;
    if (!action) return;
    if (NEED_A_SCREEN.includes(action) && !screens.length) {
      void findScreens(action);
      return;
    }
    pending.current = null;
    if (busy || isRecording) {
      log.info('[Clips] shortcut ignored — capture already in progress', action);
      return;
    }
    // The chat is set only when a capture starts. A request that is ignored during a recording must not change that
    // recording's chat.
    replyTarget.current = pendingTarget.current;
    captures[action]?.('shortcut');
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a request may be waiting for any of these
  useEffect(() => run(), [count, screens, busy, isRecording]);
}
