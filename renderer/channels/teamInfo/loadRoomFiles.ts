/*
 * Loads the files of the room in the info panel page by page and puts them into the team info
 * slice. Each call captures the room, the session and the list generation, and checks them again
 * after waiting before it dispatches a result.
 */
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { toAttachment } from '../../server/chatAdapters/attachments';
import { eachOf, isPayload, millisOrNull, numberOrNull, trimmedText } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { requireResponse } from '../../server/requireResponse';
import { type FileEntry, teamInfoActions } from './teamInfoSlice';

const PAGE_SIZE = 15;

function toFileEntry(value: unknown): FileEntry | null {
  if (!isPayload(value) || !value.id) return null;
  const uploader = isPayload(value.uploaded_by) ? value.uploaded_by : {};
  return {
    ...toAttachment(value),
    messageId: numberOrNull(value.message_id),
    uploaderName: trimmedText(uploader.name),
    createdAt: millisOrNull(value.created_at),
  };
}

/**
 * Changes whenever the first page of files is loaded again, so that late responses for the previous list can be
 * ignored.
 */
let generation = 0;

export const getFilesListAsync =
  (loadMore = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth, teamInfo } = getState();
    const { teamId, files } = teamInfo;
    // A next page is not requested while a load is running or after the last page. A first page is
    // always allowed, because it replaces the list.
    if (!teamId || (loadMore && (files.onProgress || files.stopPagination))) return;
    if (!loadMore) generation += 1;
    const own = generation;
    const stillSignedIn = whileSignedIn(getState);
    const isShown = () => own === generation && stillSignedIn() && getState().teamInfo.teamId === teamId;
    // `currentPage` only advances when a page has arrived, so after page 2 has failed, the next
    // call asks for page 2 again.
    const page = loadMore ? files.currentPage + 1 : 1;
    dispatch(teamInfoActions.loadStarted('files'));
    let hasFailed = false;
    try {
      const response = requireResponse(
        await chatService.listFiles(auth.sessionId, teamId, { page, perPage: PAGE_SIZE }),
      );
      if (!isShown()) return;
      const received = eachOf(response.files, toFileEntry);
      const { total_count: total, has_more: hasMore } = response.meta ?? {};
      // For later pages, undefined makes the reducer keep the earlier total. A first page without
      // a total counts its own files.
      const count = loadMore ? undefined : (total ?? received.length);
      dispatch(teamInfoActions.filesLoaded({ files: received, page, count, hasMore: hasMore === true }));
    } catch (failure) {
      hasFailed = true;
      if (isShown()) dispatch(handleCommonErr(failure, '[team info panel action getFilesListAsync]'));
    }
    // An outdated call must not clear `onProgress`, because the flag now belongs to the newer
    // load.
    if (isShown()) dispatch(teamInfoActions.loadEnded({ type: 'files', hasFailed }));
  };
