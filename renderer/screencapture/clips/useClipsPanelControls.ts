import { type RefObject, useRef, useState } from 'react';
import type { SendTarget } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { type CaptureContext, useCaptureContext } from '../context/useCaptureContext';
import type { ClipsPanelProps } from './ClipsPanelProps';

/** Whether a capture was asked for by a shortcut, or from the panel's own controls. */
export type CaptureOrigin = 'shortcut' | 'panel';

/** What the parts of the panel share: captures, recordings and the openers of the editor. */
export interface ClipsPanelControls {
  /** A still capture, a paste or the opening of an editor runs. */
  busy: boolean;
  setBusy: (busy: boolean) => void;
  /** Writes the error line. */
  setError: (text: string) => void;
  /** Like `setError`, where the person may not see the panel: it comes forward. */
  showPanelError: (text: string) => void;
  /** The running capture was begun by a shortcut: the application's window stays as it is. */
  launchedFromOutside: RefObject<boolean>;
  areaStarting: RefObject<boolean>;
  /** The chat that the next recording goes to. */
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
