import { useEffect, useRef } from 'react';
import { useSelector, useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderCloud } from '../recorderSelectors';
import { cloudItemRemoved } from '../recorderSlice';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { useDialogData } from '../useDialogData';

/** Returns the loaded recording with newer values from the library's list, for example after it was renamed there. */
const withListChanges = (recording: Recording, item: Recording): Recording => ({
  ...recording,
  title: item.title ?? recording.title,
  visibility: item.visibility ?? recording.visibility,
  description: item.description ?? recording.description,
  allow_download: item.allow_download ?? recording.allow_download,
  can_download: item.can_download ?? recording.can_download,
  deleted: item.deleted ?? recording.deleted,
  cta_label: item.cta_label,
  cta_url: item.cta_url,
});

const isFinal = (recording?: Recording): boolean => recording?.status === 'ready' || recording?.status === 'failed';

/**
 * Loads the details and the transcript of a recording. Updates the details when the recording changes in the library's
 * list.
 */
export function useRecordingDetail(recordingId: number) {
  const { getState, dispatch } = useStore<RootState>();
  const token = () => sessionTokenOf(getState);
  const findItem = (state: RootState) => selectRecorderCloud(state).items.find(({ id }) => id === recordingId);
  const item = useSelector(findItem);
  const itemWhenRead = useRef(item);

  const detail = useDialogData('[RecorderViewer/detail]', async () => {
    const recording = await recorderService.getRecording(token(), recordingId);
    // There are no events about recordings that were deleted on another device, so a deleted recording is removed from
    // the list here.
    if (recording.deleted && selectRecorderCloud(getState()).filter.scope !== 'deleted') {
      dispatch(cloudItemRemoved(recordingId));
    }
    itemWhenRead.current = findItem(getState());
    return recording;
  });
  const transcript = useDialogData('[RecorderViewer/transcript]', () =>
    recorderService.getTranscript(token(), recordingId),
  );
  const viewers = useDialogData('[RecorderViewer/viewers]', () => recorderService.getViewers(token(), recordingId));

  const read = async () => {
    const recording = await detail.start();
    if (recording?.has_transcript) await transcript.start();
  };
  // True when the server has finished processing the recording since it was loaded. The recording is then loaded again.
  const isProcessed = isFinal(item) && detail.result !== null && !isFinal(detail.result);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the viewer is created again for each recording
  useEffect(() => {
    if (detail.result === null || isProcessed) void read();
  }, [isProcessed]);

  const isChanged = item !== undefined && item !== itemWhenRead.current;
  const recording = detail.result && isChanged ? withListChanges(detail.result, item) : detail.result;
  return { recording, detail, transcript, viewers, reload: () => void read() };
}
