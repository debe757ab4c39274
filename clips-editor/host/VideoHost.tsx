import { useEffect, useState } from 'react';
import type { VideoEditorPayload } from '../../common/captureRecords';
import type { ClipsEditorBridge } from '../../common/editorBridge';
import { translator } from '../../renderer/foundation/text/translator';
import { EditorFace } from '../EditorFace';
import { editorLog } from '../editorLog';
import { useEditorCommands } from '../useEditorCommands';
import { type SavePhase, VideoEditor, type VideoMode } from '../video/VideoEditor';
import { exportEditedVideo } from '../video/videoExport';
import type { VideoSavePayload } from '../video/videoSavePayload';
import { HOST_TAG, type SaveDestination } from './saveImageCapture';
import { clipTypeOf, saveVideoCapture } from './saveVideoCapture';

interface VideoHostProps {
  payload: VideoEditorPayload;
  bridge: ClipsEditorBridge;
  onModeChange: (mode: VideoMode) => void;
}

interface Clip {
  bytes: Uint8Array<ArrayBuffer>;
  /** Where the player finds them. */
  address: string;
}

/** The clip's bytes; null when they can't be had, and undefined until they are there. */
function useClip(bridge: ClipsEditorBridge, path: string): Clip | null | undefined {
  const [clip, setClip] = useState<Clip | null>();
  useEffect(() => {
    let address = '';
    let isGone = false;
    bridge
      .readVideoFile({ path })
      .then((bytes: Uint8Array | null | undefined) => {
        if (isGone) return;
        if (!bytes) return setClip(null);
        const own = bytes as Uint8Array<ArrayBuffer>;
        address = URL.createObjectURL(new Blob([own], { type: clipTypeOf(path) }));
        setClip({ bytes: own, address });
      })
      .catch((error: unknown) => {
        editorLog.error(HOST_TAG, 'read video failed', path, error);
        if (!isGone) setClip(null);
      });
    return () => {
      isGone = true;
      if (address) URL.revokeObjectURL(address);
    };
  }, [bridge, path]);
  return clip;
}

/** The clip editor with what it needs of the host. */
export function VideoHost({ payload, bridge, onModeChange }: VideoHostProps) {
  const commandsRef = useEditorCommands(bridge);
  const clip = useClip(bridge, payload.path);
  const [savePhase, setSavePhase] = useState<SavePhase>('copying');
  const [saveError, setSaveError] = useState('');
  if (clip === undefined) return <EditorFace text={translator.__('clips_editor_loading_video')} isLoading />;
  if (clip === null) return <EditorFace text={translator.__('clips_editor_no_video')} />;

  const saveTo = (destination: SaveDestination) => async (edit: VideoSavePayload) => {
    setSaveError('');
    try {
      await saveVideoCapture({
        bridge,
        payload,
        destination,
        edit,
        sourceBytes: clip.bytes,
        exportVideo: () => exportEditedVideo(clip.address, edit),
        onPhase: setSavePhase,
        closeWindow: () => window.close(),
      });
    } catch (error) {
      editorLog.error(HOST_TAG, 'save video failed', error);
      setSavePhase('copying');
      setSaveError(translator.__('clips_editor_video_save_failed'));
    }
  };
  return (
    <VideoEditor
      videoUrl={clip.address}
      knownDurationMs={payload.durationMs}
      mode={payload.mode}
      onModeChange={onModeChange}
      saveError={saveError}
      sourceBytes={clip.bytes}
      onDirtyChange={bridge.setDirty}
      onSave={saveTo('local')}
      onSaveToRecorder={payload.recorderEnabled && saveTo('cloud')}
      onSendToChat={payload.recorderEnabled && saveTo('chat')}
      sendToName={payload.sendTo?.roomName}
      savePhase={savePhase}
      commandsRef={commandsRef}
    />
  );
}
