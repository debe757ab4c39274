/*
 * Connects the commands of the recording bar to the recorder: pause, resume, stop, and a confirmed
 * cancel, which stops the recording and discards it.
 */
import { useEffect } from 'react';
import { platform } from '../../foundation/platform/platform';

interface Recorder {
  pauseRecording: () => void;
  resumeRecording: () => void;
  stopRecording: (options?: { discard?: boolean }) => void;
}

export function useRecordingBarCommands({ pauseRecording, resumeRecording, stopRecording }: Recorder): void {
  useEffect(() => {
    const host = platform.screencapture;
    const subscriptions = [
      host.onRecordingBarPauseCommand(() => pauseRecording()),
      host.onRecordingBarResumeCommand(() => resumeRecording()),
      host.onRecordingBarStopCommand(() => stopRecording()),
      host.onRecordingBarCancelConfirmedCommand(() => stopRecording({ discard: true })),
    ];
    // Also runs before subscribing again with new callbacks, so that one command doesn't reach
    // both the old and the new ones.
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [pauseRecording, resumeRecording, stopRecording]);
}
