/*
 * Draws one member of the room with a button for the direct chat and, if the user may change
 * something, a menu of actions. The row takes the person's profile from the store and the
 * membership from its `member` prop. The menu works out its offer from the roles of both people
 * and the kind of room, then dispatches the role changes directly, while removal first goes
 * through a confirmation dialog. Scrolling the surrounding list closes an open menu.
 */
import { EllipsisVertical, UserCheck, UserMinus, UserX } from 'lucide-react';
import { memo, useEffect, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { UserRow } from '../../people/rows/UserRow';
import { UserStatusIndicator } from '../../people/UserStatusIndicator';
import { AdminLabel } from './AdminLabel';
import { makeAdminAsync, removeAdminAsync } from './changeRoomMembers';
import { memberMenuOffer } from './memberMenuOffer';
import { openMember } from './openMember';
import styles from './TeamInfoPanel.module.css';
import type { MemberEntry } from './teamInfoSlice';

const SCROLLS = ['auto', 'scroll'];

/**
 * Climbs from the element through its parents to the first one whose computed vertical overflow is
 * 'auto' or 'scroll'. Gives null if the top of the document is reached without finding one.
 */
function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  if (!element) return null;
  return SCROLLS.includes(getComputedStyle(element).overflowY) ? element : scrollerOf(element.parentElement);
}

function selectOffer({ teamInfo, teamData, peopleData, auth }: RootState, member: MemberEntry) {
  // The id is a number here because it is compared with `===` against the member ids and used as a
  // key of `peopleById`. It is also set on `me` after the spread, so `me` has an id even if the
  // user's own profile isn't loaded.
  const ownId = Number(auth.currentUserId);
  const { convSubType } = teamData.teamById.get(teamInfo.teamId) ?? {};
  return memberMenuOffer({
    me: { ...peopleData.peopleById.get(ownId), id: ownId },
    myRole: teamInfo.members.list.find(({ id }) => id === ownId)?.userRole,
    them: peopleData.peopleById.get(member.id),
    member,
    isTeamRoom: convSubType === 'A' || convSubType === 'CH',
  });
}

function MemberMenu({ member, name }: { member: MemberEntry; name: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const place = useRef<HTMLSpanElement>(null);
  const [isOpen, setOpen] = useState(false);
  /** Used as the menu's key. A new value closes the menu. */
  const [closings, setClosings] = useState(0);
  // The selector runs again after store changes. `shallowEqual` compares the single fields of the
  // offer, so a new object with the same values doesn't render the row again.
  const offer = useSelector((state: RootState) => selectOffer(state, member), shallowEqual);
  const roomId = useSelector((state: RootState) => state.teamInfo.teamId);
  const roomName = useSelector((state: RootState) => state.teamData.teamById.get(roomId)?.name ?? '');
  useEffect(() => {
    // Scroll events of an element don't bubble, so the listener has to sit on the scrolling
    // element itself. It is looked up only while the menu is open, which spares closed menus the
    // style lookups.
    const scroller = isOpen ? scrollerOf(place.current) : null;
    const close = () => {
      // The new key below replaces the dropdown with a fresh one, which doesn't close the old one
      // through its own handler. So the open state is reset here too, and the effect then takes
      // its listener away.
      setOpen(false);
      setClosings((count) => count + 1);
    };
    scroller?.addEventListener('scroll', close, { once: true });
    return () => scroller?.removeEventListener('scroll', close);
  }, [isOpen]);
  // This has to come after the hooks, because React needs the same hooks in each render. Without a
  // room or a single permitted action there is no menu button at all.
  if (!roomId || !Object.values(offer).some(Boolean)) return null;

  // Only opens the warning; nothing is removed here. The room name is decoded first, as `name`
  // already was by the row, so that entities such as &amp; don't show up in the dialog.
  const askToRemove = () =>
    dispatch(
      confirmDialogActions.initRemoveTeamMemberWarningModal(
        name,
        member.id,
        decodeBasicEntities(roomName),
        member.email,
      ),
    );
  return (
    <span ref={place} className={styles.menu}>
      <ActionsDropdown
        key={closings}
        label={fillTemplate('team_info_member_actions', { name })}
        toggleContent={<Icon icon={EllipsisVertical} />}
        onOpenChange={setOpen}
      >
        {offer.makeAdmin && (
          <ActionsDropdownItem
            icon={<Icon icon={UserCheck} size={16} />}
            label={translator.__('make_admin')}
            onClick={() => void dispatch(makeAdminAsync(member.id, roomId))}
          />
        )}
        {offer.removeAdmin && (
          <ActionsDropdownItem
            icon={<Icon icon={UserX} size={16} />}
            label={translator.__('remove_admin_privileges')}
            onClick={() => void dispatch(removeAdminAsync(member.id, roomId))}
          />
        )}
        {offer.remove && (
          <ActionsDropdownItem
            danger
            icon={<Icon icon={UserMinus} size={16} />}
            label={translator.__('remove_member')}
            onClick={askToRemove}
          />
        )}
      </ActionsDropdown>
    </span>
  );
}

interface TeamInfoMemberRowProps {
  member: MemberEntry;
  isConnected: boolean;
  isTabStop: boolean;
}

/** A member of the room. A click opens the direct chat. */
export const TeamInfoMemberRow = memo(function TeamInfoMemberRow({
  member,
  isConnected,
  isTabStop,
}: TeamInfoMemberRowProps) {
  const dispatch = useDispatch<AppDispatch>();
  const person = useSelector((state: RootState) => state.peopleData.peopleById.get(member.id));
  // The current user's own row can't open a direct chat. It is marked with `aria-disabled` instead
  // of `disabled`, so it can still take the focus when the user moves through the list.
  const isSelf = useSelector((state: RootState) => Number(state.auth.currentUserId) === member.id);
  // Falls back to the email address if the profile is missing or its name is empty, and to an
  // empty string if there is no address either.
  const name = decodeBasicEntities(person?.name) || (member.email ?? '');
  return (
    <li className={styles.row} aria-busy={member.isChanging}>
      <button
        type="button"
        className={styles.open}
        data-arrow-row={member.id}
        tabIndex={isTabStop ? 0 : -1}
        aria-disabled={isSelf || undefined}
        onClick={() => !isSelf && void dispatch(openMember(member.id))}
      >
        <UserRow
          user={{ ...person, id: member.id, name }}
          isConnectedToSocket={isConnected}
          isCurrentUser={isSelf}
          statusSlot={<UserStatusIndicator userId={member.id} />}
        />
        {member.userRole !== 'B' && <AdminLabel text="group_admin" />}
      </button>
      <MemberMenu member={member} name={name} />
    </li>
  );
});
