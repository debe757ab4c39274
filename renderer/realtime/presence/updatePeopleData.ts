/*
 * Turns a realtime event about a person into a change of the people store and, if the event is
 * marked as a notice, also into a notification. `toPersonFields` first translates the server's
 * field names and leaves out what the event doesn't contain, with `statusFields` handling the two
 * forms of a status. The notice comes next, then the store update. For the user's own record, a
 * new online state is followed by a check of do-not-disturb.
 */
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { presenceLabel, toOnlineState } from '../../foundation/presence';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import { isSelfDnd } from '../../notifications/notificationState';
import { showNotification } from '../../notifications/showNotification';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import type { PersonFields } from '../../people/peopleDataSlice';
import { getLocalPref } from '../../preferences/localPref';
import { toWholeNumber } from '../../server/chatAdapters/valueRules';
import { syncSelfDnd } from './syncSelfDnd';

interface SentStatus {
  clear_after_text?: string | null;
  do_not_disturb?: boolean | null;
  emoji?: string | null;
  status_message?: string | null;
  status_set_time?: string | number | null;
}

/**
 * Only the ID is required, because events are partial: `setPersonPresence` sends just the ID and
 * the presence, plus name, photo and the notice flag when the user is to be notified.
 */
interface RealtimePersonFields {
  id: string | number;
  userName?: string | null;
  userImage?: string | null;
  presence_id?: number | null;
  customStatus?: string | null;
  custom_status_timeout?: string | number | null;
  /** Older servers send a list, whose first element is the text of the status. */
  customStatusData?: SentStatus | readonly string[] | null;
  lastActiveAt?: string | number | null;
  isShowPresenceNotification?: boolean;
  originalProfilePhoto?: string | null;
}

/**
 * Removes only `undefined`. The values `null`, 0 and an empty string stay, as they are real
 * values.
 */
const withoutMissing = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));

function statusFields({ customStatusData, custom_status_timeout }: RealtimePersonFields): Partial<PersonFields> {
  if (!customStatusData) return {};
  // Only the list form has a length. An empty list gives an empty status text.
  if ('length' in customStatusData) return { statusMsg: customStatusData[0] ?? '' };
  // The expiry time comes from the event itself, while all other values come from the status
  // object.
  const customStatus = {
    clearAfter: customStatusData.clear_after_text,
    isDoNotDisturb: customStatusData.do_not_disturb,
    emoji: customStatusData.emoji,
    statusExpireTime: custom_status_timeout,
    statusMessage: customStatusData.status_message,
    statusSetTime: customStatusData.status_set_time,
  };
  return {
    statusMsg: customStatusData.status_message ?? '',
    customStatusData: withoutMissing(customStatus) as unknown as PersonFields['customStatusData'],
  };
}

function toPersonFields(fields: RealtimePersonFields): PersonFields {
  const { presence_id: presenceId, customStatus, lastActiveAt, originalProfilePhoto } = fields;
  const photo = fields.userImage?.replace('sub_type=thumbnail_preview', 'sub_type=thumbnail');
  // Compares with null instead of testing for truth, because 0 is a valid presence ID: it stands
  // for offline.
  const onlineState = presenceId == null ? undefined : toOnlineState(presenceId);
  // The order matters: `customStatus` comes after `statusFields` and so replaces its text. With a
  // `status_message` of "Lunch" and a `customStatus` of "Away", the result is "Away". An empty
  // name is dropped, but an empty `customStatus` is kept and empties the text.
  return {
    id: toWholeNumber(fields.id),
    ...withoutMissing({
      name: fields.userName || undefined,
      ...(photo && { photo, hasDefaultImage: isDefaultPhoto(photo) }),
      ...(onlineState && { presenceId, onlineState, isDnd: onlineState === '0_ONLINE_BUSY' }),
      ...statusFields(fields),
      ...(customStatus != null && { statusMsg: customStatus }),
      ...(lastActiveAt != null && { lastActiveAt: toWholeNumber(lastActiveAt) }),
      originalProfilePhoto: originalProfilePhoto ?? undefined,
    }),
  };
}

/** Notifies the user that a colleague is online, offline or idle, if the user has enabled such notifications. */
const announceAvailability =
  ({ id, userName, userImage, customStatus, presence_id: presenceId }: RealtimePersonFields): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const { currentUserId, sessionId } = state.auth;
    const isWanted =
      String(id) !== String(currentUserId) &&
      state.peopleData.peopleById.has(currentUserId) &&
      !isSelfDnd(state) &&
      getLocalPref().notifyPresenceNew;
    if (!isWanted) return;
    const label = presenceLabel(toOnlineState(presenceId));
    // Taken now, because the click may come much later. If the session has ended by then, the
    // click only brings the window to the front and opens no chat.
    const stillSignedIn = whileSignedIn(getState);
    showNotification({
      type: 'PRESENCE',
      id: String(id),
      title: userName ?? '',
      body: translateFormat('presence_availability_changed', {
        name: userName,
        status: customStatus ?? translator.__(label),
      }),
      photo: userImage ?? '',
      sessionId: sessionId ?? undefined,
      status: label,
      callback() {
        focusMainWindow('notify:presence');
        if (stillSignedIn()) dispatch(lateBound.getChatsActions().openChat(id, false));
      },
    });
  };

export const updatePeopleData =
  (fields: RealtimePersonFields): AppThunk =>
  (dispatch, getState) => {
    // A failure is logged and not thrown, so a caller such as the loop in `presenceSnapshot` goes
    // on with the next person.
    try {
      const person = toPersonFields(fields);
      const isSelf = String(person.id) === String(getState().auth.currentUserId);
      const { isShowPresenceNotification: isNotice = false } = fields;
      if (isNotice) dispatch(announceAvailability(fields));
      // Adds an unknown colleague to the store only if the event contains a name to show. The user's own record needs
      // none.
      dispatch(addUpdatePeopleData(person, !isNotice && (isSelf || Boolean(person.name))));
      // Must follow the store update, because `syncSelfDnd` reads the do-not-disturb state from
      // the store.
      if (isSelf && person.onlineState) dispatch(syncSelfDnd());
    } catch (failure) {
      log.error('[tarnisRealtime/updatePeopleData]', failure);
    }
  };
