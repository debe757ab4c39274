import { type RefObject, useRef, useState } from 'react';
import type { SendTarget } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { type CaptureContext, useCaptureContext } from '../context/useCaptureContext';
import type { ClipsPanelProps } from './ClipsPanelProps';

/** `panel` for captures that the user starts in the panel, `shortcut` for all others. */
export type CaptureOrigin = 'shortcut' | 'panel';

/** State and functions that the panel's screenshots, recordings and editors share. */
export interface ClipsPanelControls {
  /** True while a capture is starting, or an editor is opening. */
  busy: boolean;
  setBusy: (busy: boolean) => void;
  /** Shows an error above the captures. An empty text removes it. */
  setError: (text: string) => void;
  /** Like `setError`, but also shows the panel if it is hidden. */
  showPanelError: (text: string) => void;
  /** True when the current capture was requested outside the panel. The app's window then stays visible. */
  launchedFromOutside: RefObject<boolean>;
  areaStarting: RefObject<boolean>;
  /** The chat in which the user wants to share the next recording. Null when there is none. */
  replyTarget: RefObject<SendTarget | null>;
  engine: CaptureContext;
  props: ClipsPanelProps;
}

export function useClipsPanelControls(props: ClipsPanelProps): ClipsPanelControls {
  const engine = useCaptureContext();
  const [busy, setBusy] = useState(false);
  const { setError } = engine;
  return {
    busy,
    setBusy,
    setError,
    showPanelError(text) {
      setError(text);
      if (!props.parked) return;
      log.info('[Clips] surfacing the parked panel');
      props.onSurfacePanel();
    },
    launchedFromOutside: useRef(false),
    areaStarting: useRef(false),
    replyTarget: useRef<SendTarget | null>(null),
    engine,
    props,
  };
}
