/*
 * Connects the download overlay to the store: the model state goes in, and a retry dispatches a
 * new download, whose result nothing here waits for.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { ModelDownloadOverlay } from '../meetingAssistant/readiness/ModelDownloadOverlay';
import { retryModelDownloadAsync } from '../meetingAssistant/session/modelThunks';
import { selectZozuriModel } from '../selectors/captureSelectors';

export function ModelStatusOverlayContainer() {
  const dispatch: AppDispatch = useDispatch();
  const model = useSelector(selectZozuriModel);
  return <ModelDownloadOverlay model={model} onRetryDownload={() => void dispatch(retryModelDownloadAsync())} />;
}
