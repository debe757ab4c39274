/*
 * Loads a recording with its people and public links for the share dialog, and offers the actions
 * that change them. `read` does the loading through `useDialogData`, started once on mount. Each
 * action then sends its own request and updates the held detail with `change` instead of loading
 * everything again. Failed loads and failed changes end in `report`, which sets `error` and shows
 * a toast. Changes to the recording's row in the library are merged into the same detail.
 */
import { useEffect, useRef, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';
import { copyRecordingLinkAsync } from '../cloud/copyRecordingLinkAsync';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import { selectRecorderCapabilities, selectRecorderCloud } from '../recorderSelectors';
import { setRecordingVisibilityAsync } from '../recordingActions';
import type {
  Recording,
  RecordingShare,
  RecordingVisibility,
  ShareLink,
  SharePermission,
} from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import type { NewShareLink } from '../service/sharingCalls';
import { useDialogData } from '../useDialogData';

/** Copies a public link. Returns false when that failed. */
async function copyLinkOf({ url }: ShareLink): Promise<boolean> {
  try {
    await copyToClipboard(url);
    return true;
  } catch (failure) {
    log.error('[RecorderShare/copyPublic]', failure);
    return false;
  }
}

interface ShareDetail {
  recording: Recording;
  /** Null when loading failed. The same applies to `links`. */
  shares: RecordingShare[] | null;
  links: ShareLink[] | null;
  publicLinksEnabled: boolean;
}

export function useRecordingShare(recordingId: number) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  // A function, so that each request uses the token that is current at that moment.
  const token = () => sessionTokenOf(getState);
  const mayPublish = useSelector(selectRecorderCapabilities)?.publicLinks === true;
  const item = useSelector((state: RootState) => selectRecorderCloud(state).items.find(({ id }) => id === recordingId));
  // The library's row as it was when the latest load began. A different object later means that
  // the row has changed since.
  const itemBeforeLoad = useRef(item);
  const [isBusy, setBusy] = useState(false);
  const [isCreating, setCreating] = useState(false);
  const [error, setError] = useState<string | null>(null);

  const report = (failure: unknown, text: string) => {
    log.error('[RecorderShare]', failure);
    const words = recorderErrorMessage(failure) ?? text;
    setError(words);
    showToast(words, 'error');
  };
  // Turns a failed request into a logged null. Without it, one failed list would make
  // `Promise.all` reject and the whole dialog fail.
  const orNone = (tag: string) => (failure: unknown) => {
    log.error(`[RecorderShare/${tag}]`, failure);
    return null;
  };

  const read = async (): Promise<ShareDetail> => {
    itemBeforeLoad.current = item;
    const recording = await recorderService.getRecording(token(), recordingId);
    // Empty lists rather than null, because nothing has failed: the lists just aren't requested
    // for users who can't edit.
    if (recording.can_edit === false) return { recording, shares: [], links: [], publicLinksEnabled: mayPublish };
    const [shares, linksResponse] = await Promise.all([
      recorderService.listShares(token(), recordingId).catch(orNone('roster')),
      recorderService.listShareLinks(token(), recordingId).catch(orNone('links')),
    ]);
    // The capability is required, and the server's answer can only switch links off. If that
    // answer is missing or has no such field, the capability alone decides.
    const publicLinksEnabled = mayPublish && (linksResponse?.publicLinksEnabled ?? true);
    return { recording, shares, links: linksResponse?.shareLinks ?? null, publicLinksEnabled };
  };
  const { result: detail, isLoading, failure, start, change } = useDialogData('[RecorderShare]', read);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog is created again for each recording
  useEffect(() => {
    void start();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: reports each failure once
  useEffect(() => {
    if (failure !== null) report(failure, 'recorder_cloud_error');
  }, [failure]);

  // Updates the share dialog when the recording was changed in the library, also while the dialog was loading.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the library's row has changed
  useEffect(() => {
    if (!item || item === itemBeforeLoad.current) return;
    // A value that the row lacks leaves the loaded one in place. For `public_url`, an empty string
    // counts as lacking too.
    const { visibility, title, public_url: publicUrl } = item;
    change((held) => ({
      ...held,
      recording: {
        ...held.recording,
        visibility: visibility ?? held.recording.visibility,
        title: title ?? held.recording.title,
        public_url: publicUrl || held.recording.public_url,
      },
    }));
  }, [item, isLoading]);

  // Catches and reports every failure of `work`, so the busy state also ends after an error and
  // callers needn't handle a rejection.
  const guarded = async (work: () => Promise<void>) => {
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (problem) {
      report(problem, 'recorder_share_failed');
    }
    setBusy(false);
  };
  // Adding, changing and removing a person each return a list of shares, which replaces the held
  // one completely.
  const takeShares = (shares: RecordingShare[]) => change((held) => ({ ...held, shares }));

  return {
    detail,
    isBusy: isBusy || isLoading,
    isCreating,
    error,
    reload() {
      setError(null);
      void start();
    },
    addPerson: (userId: number | string, permission: SharePermission) =>
      guarded(async () => {
        takeShares(await recorderService.addShare(token(), recordingId, userId, permission));
        showToast('recorder_shared_with_person', 'success');
      }),
    changePermission: (shareId: number, permission: SharePermission) =>
      guarded(async () => takeShares(await recorderService.updateShare(token(), recordingId, shareId, permission))),
    removePerson: (shareId: number) =>
      guarded(async () => takeShares(await recorderService.removeShare(token(), recordingId, shareId))),
    setVisibility: (visibility: RecordingVisibility) =>
      guarded(async () => {
        if (visibility === detail?.recording.visibility) return;
        const saved = await dispatch(setRecordingVisibilityAsync(recordingId, visibility));
        // Nothing was saved, so the held recording keeps its visibility.
        if (!saved) return;
        // Both values come from the saved result, not from the request. `public_url` is replaced
        // even when it is missing, so an outdated address doesn't remain.
        const { visibility: given, public_url } = saved;
        change((held) => ({ ...held, recording: { ...held.recording, visibility: given, public_url } }));
      }),
    copyLink: () => void (detail && dispatch(copyRecordingLinkAsync(detail.recording))),
    // Has its own `isCreating` state instead of using `guarded`, so `isBusy` stays unaffected
    // while a link is created.
    async createLink(link: NewShareLink) {
      setCreating(true);
      setError(null);
      try {
        const created = await recorderService.createShareLink(token(), recordingId, link);
        // The new link goes first. If the links had failed to load, the list now contains just
        // this one.
        change((held) => ({ ...held, links: [created, ...(held.links ?? [])] }));
        // If copying fails, no error is shown. The user can copy the new link from the top of the list.
        if (await copyLinkOf(created)) showToast('recorder_public_link_created', 'success');
      } catch (problem) {
        report(problem, 'recorder_share_failed');
      }
      setCreating(false);
    },
    async copyPublicLink(link: ShareLink) {
      if (await copyLinkOf(link)) showToast('recorder_link_copied', 'success');
    },
    revokeLink: (linkId: number) =>
      guarded(async () => {
        await recorderService.revokeShareLink(token(), recordingId, linkId);
        // A list that failed to load stays null, so it isn't mistaken for an empty one.
        change((held) => ({ ...held, links: held.links?.filter(({ id }) => id !== linkId) ?? null }));
        showToast('recorder_public_link_revoked', 'success');
      }),
  };
}

export type RecordingSharing = ReturnType<typeof useRecordingShare>;
