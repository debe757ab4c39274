import { useEffect } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { isNoteToSelfEnabled } from '../chats/store/noteToSelf';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import { comparePeopleByPresence } from './comparePeopleByPresence';
import { PeoplePanel } from './panel/PeoplePanel';
import { usePeoplePaging } from './panel/usePeoplePaging';

type Paging = ReturnType<typeof usePeoplePaging>;

function selectShownIds(state: RootState, { listFor }: Paging): readonly number[] {
  const { peopleById, peopleIds, sortPeoplePanel } = state.peopleData;
  const ownId = Number(state.auth.currentUserId);
  const ids = listFor(peopleIds).filter((id) => id !== ownId || isNoteToSelfEnabled(state));
  if (sortPeoplePanel !== 'OnlineState') return ids;
  const people = ids.flatMap((id) => peopleById.get(id) ?? []);
  return people.sort(comparePeopleByPresence).map(({ id }) => id);
}

export function PeoplePanelContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const paging = usePeoplePaging();
  const ids = useSelector((state: RootState) => selectShownIds(state, paging), shallowEqual);
  const sort = useSelector((state: RootState) => state.peopleData.sortPeoplePanel);
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !selectRealtimeUnavailable(state));
  const title = useSelector((state: RootState) => state.auth.conf.ProfileLabelPlural ?? 'People');
  const mayChat = useSelector((state: RootState) => (state.auth.conf.AllowPrivateChats ?? true) === true);
  useEffect(() => {
    // The company has taken direct chats away.
    if (!mayChat) dispatch(navigationSliceActions.togglePeoplePanel(false));
  }, [dispatch, mayChat]);
  return <PeoplePanel title={translator.__(title)} ids={ids} sort={sort} isConnected={isConnected} paging={paging} />;
}
