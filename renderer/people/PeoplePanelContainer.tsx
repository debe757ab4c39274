import { useEffect, useMemo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { isNoteToSelfEnabled } from '../chats/store/noteToSelf';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import { comparePeopleByPresence } from './comparePeopleByPresence';
import { PeoplePanel } from './panel/PeoplePanel';
import { usePeoplePaging } from './panel/usePeoplePaging';

/** Returns the IDs of the people to list, in the server's order or sorted by presence. */
function useShownIds({ listFor, search }: ReturnType<typeof usePeoplePaging>): readonly number[] {
  const listed = useSelector((state: RootState) => state.peopleData.peopleIds);
  const ownId = useSelector((state: RootState) => Number(state.auth.currentUserId));
  const hasNoteToSelf = useSelector(isNoteToSelfEnabled);
  // Only sorting by presence needs the records of all people. For other sort orders, reading them would render the
  // whole list again whenever a person changes. Search results aren't sorted by presence: Enter opens the first one,
  // and for "lena", that must be Lena, even if Elena is online.
  const people = useSelector(({ peopleData }: RootState) =>
    peopleData.sortPeoplePanel === 'OnlineState' && !search ? peopleData.peopleById : null,
  );
  const ids = listFor(listed);
  return useMemo(() => {
    const shown = ids.filter((id) => id !== ownId || hasNoteToSelf);
    if (!people) return shown;
    const known = shown.flatMap((id) => people.get(id) ?? []);
    return known.sort(comparePeopleByPresence).map(({ id }) => id);
  }, [ids, ownId, hasNoteToSelf, people]);
}

export function PeoplePanelContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const paging = usePeoplePaging();
  const ids = useShownIds(paging);
  const sort = useSelector((state: RootState) => state.peopleData.sortPeoplePanel);
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !selectRealtimeUnavailable(state));
  const title = useSelector((state: RootState) => state.auth.conf.ProfileLabelPlural ?? 'People');
  const mayChat = useSelector((state: RootState) => (state.auth.conf.AllowPrivateChats ?? true) === true);
  useEffect(() => {
    // Closes the panel when the company has disabled direct chats.
    if (!mayChat) dispatch(navigationSliceActions.togglePeoplePanel(false));
  }, [dispatch, mayChat]);
  return <PeoplePanel title={translator.__(title)} ids={ids} sort={sort} isConnected={isConnected} paging={paging} />;
}
