/*
 * Shows the dialog in which a note or notebook is shared. The member list, search results and
 * errors come in as props, and changes go out through callbacks, so a row changes only when the
 * parent passes new members. The dialog's own state is small: the person picked but not yet added,
 * and the role for that person. A name left in the search field is reported upwards, so that
 * closing can first ask the user.
 */
import { Alert, Badge, Button, NativeSelect } from '@mantine/core';
import { Copy, Plus, Users, X } from 'lucide-react';
import { useId, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { firstUnselected } from '../../foundation/searching/firstUnselected';
import { usePendingNameGuard, useReportPendingName } from '../../foundation/searching/pendingName';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { GrantedRole, NotebookReader, NotepadMember, ShareCandidate } from '../records/sharingRecords';
import { InactiveMemberMark } from './InactiveMemberMark';
import { PersonSearchField } from './PersonSearchField';
import styles from './ShareDialog.module.css';
import type { FoundPeople } from './usePeopleSearch';
import type { RosterLoadState } from './useRosterLoader';

/**
 * These props are handed whole to the inner components, without the defaults that `ShareDialog`
 * applies. Each component that reads an optional prop must therefore handle undefined itself.
 */
interface ShareDialogProps {
  isOpen: boolean;
  kind?: 'note' | 'notebook';
  members: readonly NotepadMember[];
  /** People who can see the note because they can read its notebook. */
  notebookReaders?: readonly NotebookReader[];
  notebookName?: string | null;
  /**
   * Undefined counts as true. False replaces the part for adding people with a hint and disables
   * the role lists, but members can still be removed.
   */
  canGrant?: boolean;
  /**
   * Undefined counts as true. False hides the remove buttons, independently of `canGrant`.
   */
  canRemove?: boolean;
  onCopyNotes?: () => void;
  /**
   * The offer to add attendees appears only when this is above 0 and `onAddAttendees` is given.
   */
  attendeeCount?: number;
  onAddAttendees?: () => void;
  notice?: string | null;
  /**
   * Its state is shown only while `members` is empty.
   */
  roster: RosterLoadState;
  /**
   * Null while a search is running, 'failed' after an error, otherwise the people found.
   */
  searchResults: FoundPeople;
  searchQuery: string;
  onSearchQueryChange: (text: string) => void;
  /**
   * While true, adding, removing and changing roles are all disabled, so a second change can't be
   * started from here before the first one ends.
   */
  isMembersBusy: boolean;
  error: string | null;
  onAddMember: (person: ShareCandidate, role: GrantedRole) => void;
  onChangeMemberRole: (userId: Id, role: GrantedRole) => void;
  onRemoveMember: (userId: Id) => void;
  onClose: () => void;
}

interface RoleSelectProps {
  label: string;
  /** Can be a role that this app doesn't know. In that case, the server's name for the role is shown. */
  value: string;
  disabled?: boolean;
  onChange: (role: GrantedRole) => void;
}

/**
 * The order of the entries is also the order of the options. 'owner' is missing on purpose of the
 * type `GrantedRole`: owners get a badge instead of a list.
 */
const roleTexts = new Map([
  ['viewer', 'ai_notepad_role_viewer'],
  ['editor', 'ai_notepad_role_editor'],
]);

/**
 * The current value is added to the known roles, because a select can't show a value that has no
 * option. The set removes the duplicate: 'editor' gives two options, while an unknown 'commenter'
 * gives three, with 'commenter' as its own label.
 */
const RoleSelect = ({ label, value, disabled, onChange }: RoleSelectProps) => (
  <NativeSelect
    className={styles.role}
    aria-label={label}
    data={[...new Set([...roleTexts.keys(), value])].map((role) => ({
      value: role,
      label: translator.__(roleTexts.get(role) ?? role),
    }))}
    disabled={disabled}
    value={value}
    onChange={({ currentTarget }) => onChange(currentTarget.value as GrantedRole)}
  />
);

interface AddPeopleProps extends ShareDialogProps {
  /**
   * Called with a name that the user has entered without adding the person. The dialog then warns the user before it
   * closes.
   */
  onNamed: (name: string) => void;
}

function AddPeople(props: AddPeopleProps) {
  const { onNamed } = props;
  const { searchQuery, searchResults, onSearchQueryChange, isMembersBusy, onAddMember } = props;
  const { members, attendeeCount = 0, onAddAttendees } = props;
  const [picked, setPicked] = useState<ShareCandidate | null>(null);
  const [role, setRole] = useState<GrantedRole>('viewer');
  // Null when nobody is picked. Otherwise the first non-empty one of name, email and ID, so a
  // picked person always has some text in the field if any of these exists.
  const pickedName = picked && (picked.name || picked.email || picked.user_id);
  // A picked person counts as pending just like typed text, because neither has been added yet.
  // The result is '' when the field is blank.
  const named = pickedName ?? searchQuery.trim();
  // Results can also be null or 'failed', which can't be spread into the list below.
  const found = Array.isArray(searchResults) ? searchResults : [];
  // `includes` compares objects, not IDs, so only the entries that come from `members` count as
  // selected here. Without a result, `first` below becomes -1 and Enter selects nobody.
  const next = firstUnselected([...members, ...found], searchQuery, (person) => members.includes(person));
  useReportPendingName(named, onNamed);
  const fieldId = useId();
  function add(): void {
    // Repeats the condition of the disabled button, so that submitting the form in another way
    // can't add nobody or start a second change.
    if (!picked || isMembersBusy) return;
    onAddMember(picked, role);
    setPicked(null);
    // Back to the lesser role, so that an editor role chosen for one person isn't given to the
    // next one unnoticed.
    setRole('viewer');
    // The button is disabled now, so the next name would otherwise be typed nowhere.
    document.getElementById(fieldId)?.focus();
  }
  return (
    <section className={styles.part}>
      <label htmlFor={fieldId}>{translator.__('ai_notepad_add_people')}</label>
      <form
        className={styles.adding}
        onSubmit={(event) => {
          // Without this, the browser would submit the form itself and load a page.
          event.preventDefault();
          add();
        }}
      >
        <PersonSearchField
          id={fieldId}
          value={pickedName ?? searchQuery}
          results={searchResults}
          first={next ? 0 : -1}
          showResults={!picked && searchQuery.trim() !== ''}
          onQueryChange={(text) => {
            // While a person is picked, the field shows their name. Editing it drops the person
            // and makes the edited text the new query, so the text shown never differs from the
            // person who would be added.
            setPicked(null);
            onSearchQueryChange(text);
          }}
          onPick={(person) => {
            setPicked(person);
            // The field now shows the picked name instead of the query. If the query were kept, it
            // would reappear as soon as `add` clears the picked person.
            onSearchQueryChange('');
          }}
        />
        <RoleSelect label={translator.__('ai_notepad_role_for_new_member')} value={role} onChange={setRole} />
        <Button
          type="submit"
          px="sm"
          className={styles.add}
          aria-label={translator.__('ai_notepad_add_person')}
          title={translator.__('ai_notepad_add_person')}
          disabled={!picked || isMembersBusy}
        >
          <Icon icon={Plus} size={18} />
        </Button>
      </form>
      {onAddAttendees && attendeeCount > 0 && (
        <div className={styles.offer}>
          <Button
            variant="default"
            leftSection={<Icon icon={Users} size={16} />}
            disabled={isMembersBusy}
            onClick={onSingleClick(onAddAttendees)}
          >
            {translator.__('ai_notepad_share_add_attendees')}
          </Button>
          <small>
            {attendeeCount === 1
              ? translator.__('ai_notepad_share_attendees_hint_one')
              : translateFormat('ai_notepad_share_attendees_hint', { count: attendeeCount })}
          </small>
        </div>
      )}
    </section>
  );
}

/**
 * The fields that members and notebook readers share, so that `PersonLines` can show both.
 */
type Somebody = Pick<NotepadMember, 'user_id' | 'name' | 'email' | 'active' | 'avatar_url'>;
/**
 * Falls back to the ID, not to the email, which has its own line below the name.
 */
const nameOf = ({ name, user_id }: Somebody) => name || user_id;

function PersonLines({ person }: { person: Somebody }) {
  const name = nameOf(person);
  return (
    <>
      <ProfileImageContainer name={name || '?'} photo={person.avatar_url} svgSize={32} />
      <span className={styles.person}>
        <span>
          <strong dir="auto" title={name}>
            {name}
          </strong>
          {person.active === false && <InactiveMemberMark />}
        </span>
        {person.email && <small title={person.email}>{person.email}</small>}
      </span>
    </>
  );
}

/**
 * Owners get only a badge: their role can't be changed and they can't be removed here. For others,
 * `canGrant` governs the role list and `canRemove` the button.
 */
function MemberRow({ member, share }: { member: NotepadMember; share: ShareDialogProps }) {
  const { canGrant = true, canRemove = true, isMembersBusy, onChangeMemberRole, onRemoveMember } = share;
  const name = nameOf(member);
  // The name is part of the label, because screen readers would otherwise read the same text for
  // every remove button.
  const removeLabel = translateFormat('ai_notepad_remove_member', { name });
  return (
    <li>
      <PersonLines person={member} />
      {member.role === 'owner' ? (
        <Badge variant="light" color="gray">
          {translator.__('ai_notepad_role_owner')}
        </Badge>
      ) : (
        <>
          <RoleSelect
            label={translateFormat('ai_notepad_role_for_member', { name })}
            value={member.role}
            disabled={isMembersBusy || !canGrant}
            onChange={(role) => onChangeMemberRole(member.user_id, role)}
          />
          {canRemove && (
            <button
              type="button"
              className={controls.iconButton}
              title={removeLabel}
              aria-label={removeLabel}
              disabled={isMembersBusy}
              // Ignores the second click of a double click. The next member has then moved under the mouse pointer, and
              // would be removed too.
              onClick={onSingleClick(() => onRemoveMember(member.user_id))}
            >
              <Icon icon={X} size={16} />
            </button>
          )}
        </>
      )}
    </li>
  );
}

function Access({ share }: { share: ShareDialogProps }) {
  const { kind, members, roster, notebookReaders = [], notebookName } = share;
  const titleId = useId();
  // `every` is also true for an empty list, so this alone doesn't show that the members were
  // loaded. The text below therefore also requires that `unread` is null.
  const isAlone = !notebookReaders.length && members.every(({ role }) => role === 'owner');
  // Null as soon as there is a member, so a list that is already visible isn't joined by a
  // placeholder when loading it again fails.
  const unread = !members.length && roster.state !== 'read' ? roster.state : null;
  const viaHint = notebookName
    ? translateFormat('ai_notepad_via_notebook_named_hint', { notebook: notebookName })
    : translator.__('ai_notepad_via_notebook_hint');
  // `kind` has no default here. Undefined gets the text for a note, which matches the default in
  // `ShareDialog`.
  const aloneText =
    kind === 'notebook' ? 'ai_notepad_only_you_have_access_notebook' : 'ai_notepad_only_you_have_access';
  // The keys of readers have a prefix, because a person in both lists would otherwise give two
  // rows of one list the same key.
  return (
    <section className={styles.part}>
      <h3 id={titleId}>{translator.__('ai_notepad_people_with_access')}</h3>
      <ul className={styles.people} aria-labelledby={titleId}>
        {members.map((member) => (
          <MemberRow key={member.user_id} member={member} share={share} />
        ))}
        {notebookReaders.map((reader) => (
          <li key={`reader ${reader.user_id}`}>
            <PersonLines person={reader} />
            <Badge variant="light" color="gray" title={viaHint}>
              {translator.__('ai_notepad_via_notebook')}
            </Badge>
          </li>
        ))}
      </ul>
      {unread && (
        <ListPlaceholder state={unread} text={translator.__('ai_notepad_part_unread')} onRetry={roster.onRetry} />
      )}
      {isAlone && !unread && <p className={dialog.muted}>{translator.__(aloneText)}</p>}
    </section>
  );
}

/** Dialog that shows and changes who has access to a note or a notebook. */
export function ShareDialog(props: ShareDialogProps) {
  const { isOpen, kind = 'note', canGrant = true, onCopyNotes, notice, error } = props;
  // The dialog and its Done button both use this `close` instead of `props.onClose`. Calling the
  // latter directly would skip the question about a name that hasn't been added.
  const { onNamed, close, discardDialogProps } = usePendingNameGuard(props.onClose, String(isOpen));
  return (
    <Dialog
      opened={isOpen}
      onClose={close}
      // The dialog grows and shrinks with the list of people. If it were centered, the search field would move away just
      // when the user clicks it.
      centered={false}
      yOffset="8vh"
      title={
        <span data-autofocus tabIndex={-1} className={styles.title}>
          {translator.__(kind === 'notebook' ? 'ai_notepad_share_notebook' : 'ai_notepad_share_note')}
        </span>
      }
    >
      <div className={styles.body} data-testid="notepad-share">
        {onCopyNotes && (
          <div className={styles.offer}>
            <Button variant="default" leftSection={<Icon icon={Copy} size={16} />} onClick={onCopyNotes}>
              {translator.__('ai_notepad_copy_notes')}
            </Button>
            <small>{translator.__('ai_notepad_share_copy_hint')}</small>
          </div>
        )}
        {canGrant ? (
          <AddPeople {...props} onNamed={onNamed} />
        ) : (
          <p className={dialog.muted}>{translator.__('ai_notepad_sharing_off_can_remove')}</p>
        )}
        <div role="status">{notice && <Alert color="blue">{notice}</Alert>}</div>
        <Access share={props} />
        {error && (
          <p className={styles.error} role="alert">
            {error}
          </p>
        )}
      </div>
      <div className={dialog.buttons}>
        <Button variant="default" onClick={close}>
          {translator.__('ai_notepad_done')}
        </Button>
      </div>
      <DiscardChangesDialog {...discardDialogProps} />
    </Dialog>
  );
}
