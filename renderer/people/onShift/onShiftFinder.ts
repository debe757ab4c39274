import { openChannelAsync } from '../../channels/createChannel';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure, failureWords } from '../../server/chatAdapters/failures';
import { toIdNameList, toOnShiftList, toOptionList } from '../../server/chatAdapters/onShift';
import type { IdName } from '../../server/chatAdapters/records';
import { countOr, trimmedText } from '../../server/chatAdapters/valueRules';
import { lookupOnShift, onShiftOptions } from '../../server/chatService/people';
import { NoResponse, requireResponse } from '../../server/requireResponse';
import { toggleStartChatModal } from '../startChat/startChatDialogs';
import { onShiftActions } from './onShiftSlice';

export const openOnShiftFinder = (): AppThunk => (dispatch) => {
  dispatch(toggleStartChatModal(false));
  dispatch(onShiftActions.finderOpened());
  void dispatch(loadOnShiftOptionsAsync(''));
};

export const closeOnShiftFinder = () => onShiftActions.finderClosed();

/** Null when the server is down. The dialog then shows its own message. */
const errorMessage = (failure: unknown): string | null =>
  failure instanceof NoResponse ? null : failureWords(failure);

/** Loads the locations that match a text, and the roles to choose from. */
export const loadOnShiftOptionsAsync =
  (text: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const query = text.trim();
    dispatch(onShiftActions.optionsLoadStarted(query));
    // The response is outdated if `options` has been replaced meanwhile, for example by a newer search or a sign-out.
    const { options: asked } = getState().onShift.finder;
    const isWanted = () => getState().onShift.finder.options === asked;
    try {
      const response = requireResponse(await onShiftOptions(getState().auth.sessionId, { q: query }));
      if (!isWanted()) return;
      const { role_options: options, roles } = response;
      dispatch(
        onShiftActions.optionsLoaded({
          locations: toIdNameList(response.locations),
          truncated: response.locations_truncated === true,
          roleOptions: options || roles ? toOptionList(options, roles) : null,
        }),
      );
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('[onShift/options]', describeFailure(failure));
      dispatch(onShiftActions.optionsLoadFailed(errorMessage(failure)));
    }
  };

interface Wanted {
  location: IdName;
  /** The role that was searched for. Null for everyone who is on shift at the location. */
  role: string | null;
}

export const lookupOnShiftAsync =
  ({ location, role: chosenRole }: Wanted): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const askedRole = chosenRole?.trim() || null;
    dispatch(onShiftActions.lookupStarted());
    const { lookup: asked, options } = getState().onShift.finder;
    const isWanted = () => getState().onShift.finder.lookup === asked;
    try {
      const wanted = { locationId: location.id, role: askedRole };
      const response = requireResponse(await lookupOnShift(getState().auth.sessionId, wanted));
      if (!isWanted()) return;
      const people = toOnShiftList(response.people);
      const role = trimmedText(response.role) || askedRole;
      const [place] = toIdNameList([response.location]);
      const [room] = toIdNameList([response.room]);
      dispatch(
        onShiftActions.lookupLoaded({
          location: { id: place?.id ?? location.id, name: place?.name || location.name },
          role: options.roleOptions.find(({ value }) => value === role)?.label ?? role,
          people,
          totalCount: countOr(response.total_count, people.length),
          truncated: response.truncated === true,
          groupTooLarge: response.group_too_large === true,
          barredCount: countOr(response.barred_count, 0),
          room: room ?? null,
        }),
      );
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('[onShift/lookup]', describeFailure(failure));
      dispatch(onShiftActions.lookupFailed(errorMessage(failure)));
    }
  };

/** Opens the room to which the found people belong, so that the user can write there instead of starting a new chat. */
export const openOnShiftRoomInstead =
  (roomId: number): AppThunk =>
  (dispatch) => {
    dispatch(closeOnShiftFinder());
    void dispatch(openChannelAsync(roomId));
  };
