/*
 * Holds the choices for a video recording. The setters write through `change`, and an effect then
 * stores the lasting choices; system audio, the area type and the area rectangle aren't stored.
 * Two more effects compare the selected camera and microphone with the connected devices and
 * replace a selection that can't be used.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import type { SelectedArea } from '../../../common/captureRecords';
import type { VideoResolution } from '../captureSizes';
import { resolveMicrophoneChoice } from '../devices/resolveMicrophoneChoice';
import type { MediaDevices } from '../devices/useMediaDevices';
import { readVideoPrefs, saveVideoPrefs, type VideoMode, type VideoPrefs } from './videoPrefs';

interface VideoChoices extends VideoPrefs {
  includeSystemAudio: boolean;
  recordingAreaType: 'fullscreen' | 'custom';
  customAreaRect: SelectedArea | null;
}

/**
 * The stored settings must come last to override the defaults. If only `videoMode` is stored, as
 * `both`, the resolution stays `1080p`.
 */
const initialChoices = (): VideoChoices => ({
  videoMode: 'screen',
  videoResolution: '1080p',
  selectedCameraId: '',
  selectedMicrophoneId: 'default',
  includeSystemAudio: false,
  recordingAreaType: 'fullscreen',
  customAreaRect: null,
  ...readVideoPrefs(),
});

export function useVideoChoices({ cameras, microphones }: MediaDevices) {
  const [choices, setChoices] = useState(initialChoices);
  const latest = useRef(choices);

  const operations = useMemo(() => {
    // `latest` is updated at once. Otherwise, a second change before the next render would undo the first.
    const change = (changes: Partial<VideoChoices>) => {
      latest.current = { ...latest.current, ...changes };
      setChoices(latest.current);
    };
    return {
      latestChoices: () => latest.current,
      setVideoMode: (videoMode: VideoMode) => change({ videoMode }),
      setVideoResolution: (videoResolution: VideoResolution) => change({ videoResolution }),
      setSelectedCameraId: (selectedCameraId: string) => change({ selectedCameraId }),
      setSelectedMicrophoneId: (selectedMicrophoneId: string) => change({ selectedMicrophoneId }),
      setDisplayChoice: (displayId: string) => change({ displayId }),
      setIncludeSystemAudio: (includeSystemAudio: boolean) => change({ includeSystemAudio }),
      setRecordingAreaType: (recordingAreaType: VideoChoices['recordingAreaType']) => change({ recordingAreaType }),
      setCustomAreaRect: (customAreaRect: SelectedArea | null) => change({ customAreaRect }),
    };
  }, []);

  const { videoMode, videoResolution, selectedCameraId, selectedMicrophoneId, displayId } = choices;
  useEffect(() => {
    const kept = { videoMode, videoResolution, selectedCameraId, selectedMicrophoneId };
    // An empty `displayId` is left out, because `readVideoPrefs` wouldn't accept it anyway.
    saveVideoPrefs({ ...kept, ...(displayId && { displayId }) });
  }, [videoMode, videoResolution, selectedCameraId, selectedMicrophoneId, displayId]);

  const { setSelectedCameraId, setSelectedMicrophoneId } = operations;
  useEffect(() => {
    const first = cameras[0]?.deviceId;
    // Without permission, the IDs of the cameras are empty. `first` is then falsy, and the stored
    // camera stays selected until real IDs arrive. With the cameras `a` and `b` and the stored ID
    // `c`, `a` is selected.
    if (first && !cameras.some(({ deviceId }) => deviceId === selectedCameraId)) setSelectedCameraId(first);
  }, [cameras, selectedCameraId, setSelectedCameraId]);
  useEffect(() => {
    // The list is also empty before the devices have been read. Resolving against it would replace
    // the stored microphone with an empty ID, which means no microphone.
    if (!microphones.length) return;
    const resolved = resolveMicrophoneChoice(selectedMicrophoneId, microphones);
    if (resolved !== selectedMicrophoneId) setSelectedMicrophoneId(resolved);
  }, [microphones, selectedMicrophoneId, setSelectedMicrophoneId]);

  return { ...choices, ...operations };
}
