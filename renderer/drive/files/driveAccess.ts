/*
 * Loads the members, links and versions of the item in the details pane, searches for people to
 * add, and changes members and links. Requests start from a snapshot of the drive state, and an
 * answer reaches the lists only while the session and the open dialog are still those of the
 * snapshot. Changes run one at a time under the lock of `beginDriveChange`. Afterwards, the
 * affected list is loaded again from page 1, so that the store holds the server's version and not
 * a local guess.
 */
import type { AppThunk } from '../../foundation/store/store';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import type { DriveRole } from '../../server/apiSchemas/drive';
import type { Token } from '../../server/chatService/serviceAnswers';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { newRequestId } from '../browsing/newRequestId';
import { toDriveApiError } from '../service/driveRequest';
import {
  addDriveMembership,
  listDriveLinks,
  listDriveMemberships,
  listDriveVersions,
  removeDriveMembership,
  revokeDriveLink,
  searchDrivePeople,
} from '../service/driveService';
import { beginDriveWork, type DriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveAccessData, DriveAccessList, DriveItem, DriveState } from '../state/driveState';
import { beginDriveChange } from './beginDriveChange';
import { makeLinkOnce } from './makeOnce';

/** Number of letters that the user must type before the search for people begins. */
export const SHORTEST_QUERY = 2;

export type DriveAccessChange =
  /** `id` is the ID of a person. If they already have access, `role` replaces their old role. */
  | { kind: 'add'; id: string; role?: DriveRole }
  /** `id` is the ID of the membership, not of the person. */
  | { kind: 'remove'; id: string }
  | { kind: 'createLink'; expires_at: string; password?: string; download_limit?: number }
  | { kind: 'revokeLink'; id: string };

/**
 * `before` is the state from before the request. Further pages are appended to its lists, so the
 * earlier pages must already be loaded.
 */
type ListReader = (
  token: Token,
  item: DriveItem,
  page: number,
  before: DriveAccessData,
) => Promise<Partial<DriveAccessData>>;

/** Loads one page of a list, such as the members. Page 1 replaces the list, and further pages are added at its end. */
const readers: Record<DriveAccessList, ListReader> = {
  async members(token, { drive_id, id }, page, before) {
    const response = await listDriveMemberships(token, drive_id, id, page);
    const { memberships, inherited_memberships = [], inherited_audiences, pagination } = response;
    // Inherited members are taken from page 1 only, because a further page may repeat them. If
    // page 1 brings 1 and "all", and page 2 brings 2 and "all", the list becomes 1, "all", 2.
    return {
      members: page === 1 ? [...memberships, ...inherited_memberships] : [...before.members, ...memberships],
      inheritedAudiences: inherited_audiences,
      membersPage: page,
      membersPages: pagination.total_pages,
    };
  },
  async links(token, { drive_id, id }, page, before) {
    const { external_links, pagination } = await listDriveLinks(token, drive_id, id, page);
    const links = page === 1 ? external_links : [...before.links, ...external_links];
    return { links, linksPage: page, linksPages: pagination.total_pages };
  },
  async versions(token, { drive_id, id }, page, before) {
    const response = await listDriveVersions(token, drive_id, id, page);
    const versions = page === 1 ? response.versions : [...before.versions, ...response.versions];
    return { versions, versionsPage: page, versionsPages: response.pagination.total_pages };
  },
};

/** True if the user has opened no other item or dialog between the two states. */
export const isSameSubject = (drive: DriveState, { detailRequest, accessGeneration }: DriveState) =>
  drive.detailRequest === detailRequest && drive.accessGeneration === accessGeneration;

export const loadDriveAccessAsync =
  (kind: DriveAccessList, page = 1): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const before = getState().drive;
    if (!before.detail) return;
    const { token, isCurrent } = beginDriveWork(getState);
    const reading = { generation: before.accessGeneration, kind, requestId: newRequestId() };
    // A reading counts only while it is the latest of its kind. A newer request for the same list
    // replaces the stored ID, so the older answer is dropped, whereas members and links can load
    // side by side.
    const isAwaited = () => {
      const { drive } = getState();
      return isCurrent() && isSameSubject(drive, before) && drive.accessRequests[kind] === reading.requestId;
    };
    dispatch(driveActions.accessStarted(reading));
    try {
      const data = await readers[kind](token, before.detail, page, before);
      if (isAwaited()) dispatch(driveActions.accessChanged(data));
    } catch (failure) {
      if (isAwaited()) dispatch(driveActions.actionFailed(toDriveApiError(failure).message));
    }
    // Runs even if the answer was dropped. `reading` is the same object as at the start, so the
    // end can be matched to its own request.
    dispatch(driveActions.accessFinished(reading));
  };

let latestSearch = 0;

export const searchDrivePeopleAsync =
  (query: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Counted before the length check, so that even a text that is too short makes the answer to
    // an earlier search outdated.
    latestSearch += 1;
    const search = latestSearch;
    const { accessGeneration } = getState().drive;
    const { token, isCurrent } = beginDriveWork(getState);
    const isAwaited = () =>
      search === latestSearch && isCurrent() && getState().drive.accessGeneration === accessGeneration;
    // Removes the previous matches at once, so that people who were found for another text can't
    // be picked while the new search runs.
    dispatch(driveActions.accessChanged({ people: [] }));
    if (query.trim().length < SHORTEST_QUERY) return;
    try {
      const people = sortByNameMatch(await searchDrivePeople(token, query), query);
      if (isAwaited()) dispatch(driveActions.accessChanged({ people }));
    } catch (failure) {
      if (isAwaited()) dispatch(driveActions.actionFailed(toDriveApiError(failure).message));
    }
  };

/**
 * Sends exactly one kind of change and passes failures on to the caller, which decides what to
 * show and whether to reload.
 */
function sendChange(
  work: DriveWork,
  item: DriveItem,
  change: DriveAccessChange,
  { links }: DriveState,
): Promise<unknown> {
  const { token } = work;
  const { drive_id, id } = item;
  switch (change.kind) {
    case 'add':
      return addDriveMembership(token, drive_id, id, change.id, change.role ?? 'viewer');
    case 'remove':
      return removeDriveMembership(token, drive_id, id, change.id);
    case 'createLink': {
      const { expires_at = '', password, download_limit } = change;
      // Leaves out limits that are not set. An empty password or a download limit of 0 is falsy,
      // and spreading it adds no field, so the request then has only `expires_at`.
      const limits = { ...(password && { password }), ...(download_limit && { download_limit }) };
      return makeLinkOnce(work, item, { expires_at, ...limits }, links);
    }
    case 'revokeLink':
      return revokeDriveLink(token, drive_id, id, change.id);
  }
}

/**
 * Changes members or links, and then loads them again. Resolves to false if the change has failed or the user has
 * opened something else meanwhile.
 */
export const changeDriveAccessAsync =
  (change: DriveAccessChange): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const before = getState().drive;
    const { detail, busy, config } = before;
    const takesAway = change.kind === 'remove' || change.kind === 'revokeLink';
    const can = config?.capabilities;
    // Each change needs the right to write, and taking access away also needs the destructive
    // right. Without a loaded config, `can` is undefined and the change is refused before anything
    // is sent.
    if (!detail || can?.write !== true || (takesAway && can.destructive !== true)) return false;
    const endChange = beginDriveChange(busy);
    if (!endChange) return false;
    const work = beginDriveWork(getState);
    const { isCurrent } = work;
    const changedList = change.kind === 'add' || change.kind === 'remove' ? 'members' : 'links';
    const isShown = () => isSameSubject(getState().drive, before);
    dispatch(driveActions.actionStarted());
    try {
      // The lock is released as soon as the request settles, whether it succeeded or failed. The
      // reload below therefore doesn't block the next change.
      await sendChange(work, detail, change, before).finally(endChange);
      if (!isCurrent()) return false;
      // Comes before the check of what is shown, because the action has ended even if the user has
      // opened another item.
      dispatch(driveActions.actionFinished());
      if (!isShown()) return false;
      await dispatch(loadDriveAccessAsync(changedList));
      return true;
    } catch (failure) {
      if (!isCurrent()) return false;
      dispatch(driveActions.actionFailed(toDriveApiError(failure).message));
      // If it is unknown whether the change arrived, the list is loaded again to show what really
      // happened. The result is still false, and the caller doesn't wait for the reload.
      if (outcomeOfChange(failure) === 'unknown' && isShown()) void dispatch(loadDriveAccessAsync(changedList));
      return false;
    }
  };
