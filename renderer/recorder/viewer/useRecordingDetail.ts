import { useEffect, useRef } from 'react';
import { useSelector, useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderCloud } from '../recorderSelectors';
import { cloudItemRemoved } from '../recorderSlice';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { useReading } from '../useReading';

/** Returns the loaded recording with later changes from the library's list. */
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

/** Loads everything that the viewer shows of a recording, and follows changes of its row in the library. */
export function useRecordingDetail(recordingId: number) {
  const { getState, dispatch } = useStore<RootState>();
  const token = () => sessionTokenOf(getState);
  const findItem = (state: RootState) => selectRecorderCloud(state).items.find(({ id }) => id === recordingId);
  const item = useSelector(findItem);
  const itemWhenRead = useRef(item);

  const detail = useReading('[RecorderViewer/detail]', async () => {
    const recording = await recorderService.getRecording(token(), recordingId);
    // The recording was deleted on another device, and there was no event about that, so it is removed from the list
    // now.
    if (recording.deleted && selectRecorderCloud(getState()).filter.scope !== 'deleted') {
      dispatch(cloudItemRemoved(recordingId));
    }
    itemWhenRead.current = findItem(getState());
    return recording;
  });
  const transcript = useReading('[RecorderViewer/transcript]', () =>
    recorderService.getTranscript(token(), recordingId),
  );
  const viewers = useReading('[RecorderViewer/viewers]', () => recorderService.getViewers(token(), recordingId));

  const read = async () => {
    const recording = await detail.start();
    if (recording?.has_transcript) await transcript.start();
  };
  // True when the recording was still being processed when it was loaded, and can be played now. It is then loaded
  // again.
  const becameReady = item?.status === 'ready' && detail.result !== null && detail.result.status !== 'ready';
  // biome-ignore lint/correctness/useExhaustiveDependencies: the viewer is created again for each recording
  useEffect(() => {
    void read();
  }, [becameReady]);

  const isChanged = item !== undefined && item !== itemWhenRead.current;
  const recording = detail.result && isChanged ? withListChanges(detail.result, item) : detail.result;
  return { recording, detail, transcript, viewers, reload: () => void read() };
}
