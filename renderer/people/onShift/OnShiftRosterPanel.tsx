/*
 * Renders the side panel from Redux state: the open panel names a chat and a room, and the room id
 * picks that room's roster. The roster's status controls the heading, placeholder, remainder line
 * and footer, so counts and the group action wait until the list is ready. The footer follows
 * onShiftDecision, which combines the roster, the user's rights and the room's member count.
 * Nothing is requested on opening here; a load is dispatched when the user retries.
 */
import { CalendarClock } from 'lucide-react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { SidePanel } from '../../threads/SidePanel';
import styles from './OnShift.module.css';
import { OnShiftGroupAction } from './OnShiftGroupAction';
import { ON_SHIFT_PANEL_ID } from './OnShiftNavItem';
import { OnShiftPersonRow } from './OnShiftPersonRow';
import { onShiftDecision } from './onShiftDecision';
import { selectOnShiftPanel, selectOnShiftRights } from './onShiftSelectors';
import { emptyOnShiftRoster, type OnShiftRoster } from './onShiftSlice';
import { closeOnShiftPanel, loadRoomOnShiftAsync } from './roomRosters';

function RosterPlaceholder({ roster, onRetry }: { roster: OnShiftRoster; onRetry: () => void }) {
  const { status, error, people } = roster;
  // The reducer sets "failed" just for a roster that has never been ready. After a failed refresh
  // the status stays "ready", so the earlier list remains visible.
  if (status === 'failed') {
    return (
      <ListPlaceholder state="failed" text={error ?? translator.__('chat_on_shift_load_failed')} onRetry={onRetry} />
    );
  }
  if (people.length > 0) return null;
  // This covers "idle" as well as "loading", so a room that has not been read yet is not reported
  // as empty.
  if (status !== 'ready') return <ListPlaceholder state="loading" />;
  return (
    <ListPlaceholder
      state="empty"
      icon={CalendarClock}
      text={translator.__('chat_on_shift_empty_title')}
      detail={translator.__('chat_on_shift_empty_text')}
    />
  );
}

/** Panel with the members of the open room who are on shift. Shows nothing while it is closed. */
export function OnShiftRosterPanel() {
  const dispatch = useDispatch<AppDispatch>();
  const { chatId, roomId } = useSelector(selectOnShiftPanel) ?? {};
  const chat = useSelector(({ chats }: RootState) => chats.byId.get(chatId));
  // The fallback is one shared object. A new literal here would look like a change to useSelector
  // on every run.
  const roster = useSelector(({ onShift }: RootState) => onShift.byRoom[roomId ?? ''] ?? emptyOnShiftRoster);
  // The selector builds a new object on each call, so shallowEqual is needed to avoid needless
  // renders.
  const rights = useSelector(selectOnShiftRights, shallowEqual);
  // This return must stay below the hooks, because React needs the same hooks to run in every
  // render.
  if (!roomId) return null;
  const { status, people, totalCount } = roster;
  const isReady = status === 'ready';
  const decision = onShiftDecision({ ...roster, ...rights, roomMemberCount: chat?.memberCount });
  const label = translator.__('chat_on_shift_now');
  const place = isChannelChat(chat) ? `#${chat?.name}` : translator.__('chat_on_shift_in_conversation');
  // With a total of 7 and 3 listed people, 4 are unlisted.
  const unlisted = totalCount - people.length;
  return (
    <SidePanel
      key={roomId}
      id={ON_SHIFT_PANEL_ID}
      testId="on-shift-panel"
      label={label}
      heading={
        <>
          {isReady ? `${label} · ${totalCount}` : label}
          <small dir="auto" title={place}>
            {place}
          </small>
        </>
      }
      closeLabel={translator.__('chat_close_on_shift')}
      onClose={() => dispatch(closeOnShiftPanel())}
    >
      <div className={styles.roster}>
        <RosterPlaceholder roster={roster} onRetry={() => dispatch(loadRoomOnShiftAsync(roomId))} />
        {people.length > 0 && chat?.canBroadcastMentions && <p>{translator.__('chat_on_shift_hint')}</p>}
        <ul className={styles.people}>
          {people.map((person) => (
            <OnShiftPersonRow key={person.id} person={person} />
          ))}
        </ul>
        {isReady && unlisted > 0 && <p>{fillTemplate('chat_on_shift_and_more', { count: unlisted })}</p>}
      </div>
      {isReady && decision.kind !== 'none' && (
        <footer className={styles.foot}>
          <OnShiftGroupAction decision={decision} source="panel" />
        </footer>
      )}
    </SidePanel>
  );
}
