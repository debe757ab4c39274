/*
 * Chooses between the window picker and the video settings form, depending on the host's current
 * request. The request comes from `getPayload` at first and from `onPayloadUpdated` later. Each
 * answer goes back through `bridge.submit` with the request's ID, so that the host can tell which
 * request it belongs to.
 */
import { useEffect, useRef, useState } from 'react';
import type { CaptureDialogRequest, VideoSettings } from '../common/captureRecords';
import type { SideWindowBridges } from '../common/sideWindowBridges';
import { translator } from '../renderer/foundation/text/translator';
import { VideoSettingsForm } from './VideoSettingsForm';
import { WindowPicker } from './WindowPicker';

interface CaptureDialogProps {
  bridge: SideWindowBridges['captureDialog'];
}

/** Shows the dialog that the host requests. A new request replaces the previous one. */
export function CaptureDialog({ bridge }: CaptureDialogProps) {
  const [request, setRequest] = useState<CaptureDialogRequest | null>(null);
  // Lets `cancel`, which is created only once, read the request of the latest render.
  const latest = useRef(request);
  latest.current = request;

  useEffect(() => {
    // An update can arrive before `getPayload` answers. `newer ?? payload` then keeps the update
    // instead of going back to the older request.
    bridge
      .getPayload()
      .then((payload) => setRequest((newer) => newer ?? payload))
      .catch((error) => console.error('[capture-dialog] getPayload failed', error));
    return bridge.onPayloadUpdated(setRequest);
  }, [bridge]);

  const isPicker = request?.kind === 'window-picker';
  useEffect(() => {
    document.title = translator.__(isPicker ? 'capture_dialog_select_window' : 'clips_capture_video');
  }, [isPicker]);

  // The state initializer runs once, so `cancel` stays the same function and the key listener
  // below isn't attached again for each request.
  const [cancel] = useState(() => () => {
    const requestId = latest.current?.requestId;
    if (!requestId) {
      console.log('[capture-dialog] cancel ignored — no payload yet');
      return;
    }
    console.log('[capture-dialog] cancel', requestId);
    bridge.submit({ kind: 'cancel', requestId });
  });

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      cancel();
    };
    // Listens in the capture phase, so that Escape closes the dialog even when a control uses this key itself.
    addEventListener('keydown', onKey, true);
    return () => removeEventListener('keydown', onKey, true);
  }, [cancel]);

  if (!request) return null;
  const { requestId, kind } = request;
  if (kind === 'window-picker') {
    const confirm = (windowId: string) => {
      console.log('[capture-dialog] confirm', requestId, windowId);
      bridge.submit({ kind, requestId, windowId });
    };
    // The key remounts the picker for each new request, so a window chosen for the previous one
    // isn't carried over.
    return <WindowPicker key={requestId} listWindows={bridge.listWindows} onConfirm={confirm} onCancel={cancel} />;
  }
  const submit = (settings: VideoSettings) => bridge.submit({ kind, requestId, settings });
  return <VideoSettingsForm key={requestId} request={request} onSubmit={submit} onCancel={cancel} />;
}
