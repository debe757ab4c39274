/*
 * Resolves the clip's path to a playable URL, shows a placeholder until that is settled, and then
 * runs `VideoEditor` with callbacks bound to the bridge. A save goes through `saveVideoCapture`,
 * which reports its phases back into state here. A failed save ends up as a text in the editor, so
 * the user can try again.
 */
import { useEffect, useState } from 'react';
import type { VideoEditorPayload } from '../../common/captureRecords';
import type { ClipsEditorBridge } from '../../common/editorBridge';
import { translator } from '../../renderer/foundation/text/translator';
import { EditorPlaceholder } from '../EditorPlaceholder';
import { editorLog } from '../editorLog';
import { useEditorCommands } from '../useEditorCommands';
import type { SavePhase } from '../video/savingText';
import type { VideoDraft } from '../video/useVideoDraft';
import { VideoEditor, type VideoMode } from '../video/VideoEditor';
import { exportEditedVideo } from '../video/videoExport';
import type { VideoSavePayload } from '../video/videoSavePayload';
import { HOST_TAG, type SaveDestination } from './saveImageCapture';
import { saveVideoCapture } from './saveVideoCapture';

interface VideoHostProps {
  payload: VideoEditorPayload;
  bridge: ClipsEditorBridge;
  onModeChange: (mode: VideoMode) => void;
}

/** Returns a URL for playing the video. Null when it can't be read, undefined while loading. */
function useClipAddress(bridge: ClipsEditorBridge, path: string): string | null | undefined {
  // Starts as undefined, which `VideoHost` shows as loading.
  const [address, setAddress] = useState<string | null>();
  useEffect(() => {
    // Set by the cleanup, so that a late answer for an earlier path or an unmounted component
    // doesn't overwrite the state.
    let isGone = false;
    bridge
      .videoAddress({ path })
      .catch((error: unknown) => {
        editorLog.error(HOST_TAG, 'read video failed', path, error);
        // Turns a failure into an ordinary result, so the `then` below stores null and the loading
        // placeholder goes away.
        return null;
      })
      .then((found) => isGone || setAddress(found));
    return () => {
      isGone = true;
    };
  }, [bridge, path]);
  return address;
}

/** Connects the video editor to the host. */
export function VideoHost({ payload, bridge, onModeChange }: VideoHostProps) {
  const commandsRef = useEditorCommands(bridge);
  const videoUrl = useClipAddress(bridge, payload.path);
  const [savePhase, setSavePhase] = useState<SavePhase>('copying');
  const [saveError, setSaveError] = useState('');
  // These early returns must stay below all hooks, because React needs the same hooks in the same
  // order on each render. Below them, `videoUrl` is a string.
  if (videoUrl === undefined) return <EditorPlaceholder text={translator.__('clips_editor_loading_video')} isLoading />;
  if (videoUrl === null) return <EditorPlaceholder text={translator.__('clips_editor_no_video')} />;

  const saveTo = (destination: SaveDestination) => async (edit: VideoSavePayload) => {
    // Removes the message of an earlier attempt before the new one starts.
    setSaveError('');
    try {
      await saveVideoCapture({
        bridge,
        payload,
        destination,
        edit,
        // Fetches the whole video into memory, but only when `saveVideoCapture` calls this
        // function. A save that can copy or trim the file doesn't pay for it.
        exportVideo: async () => exportEditedVideo(videoUrl, edit, await (await fetch(videoUrl)).blob()),
        onPhase: setSavePhase,
        closeWindow: () => window.close(),
      });
    } catch (error) {
      editorLog.error(HOST_TAG, 'save video failed', error);
      // A failure can come in a later phase, so the phase goes back to its initial value for the
      // next attempt.
      setSavePhase('copying');
      setSaveError(translator.__('clips_editor_video_save_failed'));
    }
  };
  // Sending to a chat depends on `recorderEnabled` here, whereas `ImageHost` offers it regardless.
  return (
    <VideoEditor
      videoUrl={videoUrl}
      knownDurationMs={payload.durationMs}
      mode={payload.mode}
      onModeChange={onModeChange}
      saveError={saveError}
      onDirtyChange={bridge.setDirty}
      draft={payload.draft as VideoDraft | undefined}
      onDraft={bridge.keepDraft}
      onSave={saveTo('local')}
      onSaveToRecorder={payload.recorderEnabled && saveTo('cloud')}
      onSendToChat={payload.recorderEnabled && saveTo('chat')}
      sendToName={payload.sendTo?.roomName}
      savePhase={savePhase}
      commandsRef={commandsRef}
    />
  );
}
