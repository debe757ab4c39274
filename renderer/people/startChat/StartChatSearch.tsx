/*
 * Renders the form in which the user chooses whom to chat with and starts the conversation. Typed
 * text passes through `useFirstByEnter` to the debounced query, which calls `load`. That
 * dispatches a search, or a request for recent conversations when the text is empty, and the rows
 * are then derived from the store. The chosen entries also live in the store, whereas the name and
 * its error belong to the parent and arrive as props. Submitting hands just the name to `onStart`,
 * so the parent has to read the chosen entries from the store.
 */
import { Alert, Button, TextInput } from '@mantine/core';
import { CalendarClock } from 'lucide-react';
import { type RefObject, useEffect, useId, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import {
  selectCanCreateChannels,
  selectGroupMemberLimit,
  selectMemberCopyAvailable,
  selectMemberImportAvailable,
} from '../../channels/channelsSelectors';
import { CHANNEL_NAME_LENGTH } from '../../channels/create/createChannelForm';
import { MemberImportLink } from '../../channels/memberImport/MemberImportLink';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { firstUnselected } from '../../foundation/searching/firstUnselected';
import { useSubmitWhenAdded } from '../../foundation/searching/submitWhenAdded';
import { useFirstByEnter } from '../../foundation/searching/useFirstByEnter';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { entryKey, type PickerEntry } from '../../modals/pickerEntries';
import { removeSelectedConversation, setSelectedConversation } from '../../modals/startChatModal';
import { openOnShiftFinder } from '../onShift/onShiftFinder';
import { PeopleChipsInput } from '../picker/PeopleChipsInput';
import { PeoplePickerList } from '../picker/PeoplePickerList';
import { SeveralNamesHint } from '../picker/SeveralNamesHint';
import { useDebouncedQuery } from '../picker/useDebouncedQuery';
import { addAddressToStartChatAsync } from './addImportedPeopleToStartChat';
import { conversationChips, conversationRows } from './conversationRows';
import { getRecentConversationsAsync, searchUsersAsync } from './recentConversations';
import styles from './StartChatModal.module.css';
import { toggleStartChatModal } from './startChatDialogs';

interface StartChatSearchProps {
  name: string;
  /**
   * Shown inside the name field, so the user can't see it while `hasName` is false and the field
   * is hidden.
   */
  nameError: string | null;
  /**
   * Lets the parent reach the name field. `current` is null as long as the field isn't rendered.
   */
  nameRef: RefObject<HTMLInputElement | null>;
  /** Error message when the conversation could not be started. */
  failure: string | null;
  /**
   * Receives the text exactly as typed. Spaces at the ends are removed later, when the
   * conversation is started.
   */
  onName: (name: string) => void;
  /**
   * Called when the user wants to import a list of members. `text` is the list if they have already pasted it,
   * otherwise empty.
   */
  onImport: (text: string) => void;
  onCopy: () => void;
  /** Called when the user starts the conversation. `name` is empty when the name field is hidden. */
  onStart: (name: string) => void;
}

/**
 * Builds a new object on each call, so it must be used with `shallowEqual`. With the default
 * comparison, each store change would render the search again and make the memoized rows and chips
 * useless.
 */
const selectKnown = ({ peopleData, teamData, chats }: RootState) => ({ peopleData, teamData, chats });

/**
 * Loads the list and remembers which text the last response belongs to. `listed` is null while a
 * response is awaited, which lets the component tell "still loading" from "loaded" and "failed".
 */
function useConversations() {
  const dispatch = useDispatch<AppDispatch>();
  const [listed, setListed] = useState<{ text: string; isThere: boolean } | null>(null);
  const newest = useRef('');
  const load = async (text: string) => {
    // Set before the request starts, because the check after the `await` compares against it. If
    // "an" is still loading when "ann" is requested, the response for "an" finds "ann" here and is
    // dropped.
    newest.current = text;
    setListed(null);
    // Resolves to false after an error that still matters for the list. The thunk reports the
    // error itself, so nothing has to be caught here.
    const isThere = await dispatch(text ? searchUsersAsync(text) : getRecentConversationsAsync());
    if (newest.current === text) setListed({ text, isThere });
  };
  return { listed, load };
}

export function StartChatSearch(props: StartChatSearchProps) {
  const { name, nameError, nameRef, failure, onName, onImport, onCopy, onStart } = props;
  const dispatch = useDispatch<AppDispatch>();
  // `recentConversations` also holds the search results, because both requests fill the same list.
  const { recentConversations, selectedConversations, isLoading, isProcessingSubmit } = useSelector(
    ({ modals }: RootState) => modals.startChatModal,
  );
  const known = useSelector(selectKnown, shallowEqual);
  const conf = useSelector(({ auth }: RootState) => auth.conf);
  const limit = useSelector(selectGroupMemberLimit);
  // Compared with false, so groups count as enabled when the setting is undefined.
  const hasGroups = conf.GroupChatsEnabled !== false;
  // The selector hook has to stand before `&&`. If `hasGroups` came first, a false value would
  // skip the hook and change the order of hooks between renders, which React doesn't allow. The
  // same goes for the next two lines.
  const canCreateChannels = useSelector(selectCanCreateChannels) && hasGroups;
  const canImport = useSelector(selectMemberImportAvailable) && hasGroups;
  const canCopy = useSelector(selectMemberCopyAvailable) && hasGroups;

  const shiftHelpId = useId();
  // Shared by the chips field and the list of people, so both work with the same text field.
  const input = useRef<HTMLInputElement>(null);
  const { listed, load } = useConversations();
  // False while `listed` is null, so the error placeholder disappears as soon as a retry starts.
  const hasFailed = listed?.isThere === false;
  const { query, searched, setQuery, clear } = useDebouncedQuery((text) => void load(text));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the search is shown, at first and after an import
  useEffect(() => {
    input.current?.focus();
    void load('');
  }, []);
  // Empties the search and brings back the recent conversations. `query` is still the value from
  // this render, even after `clear()`, so the check sees what was typed. With an empty query, the
  // recent list is what was requested last and no new load is needed.
  const startOver = () => {
    clear();
    if (query) void load('');
  };

  const picked = [...selectedConversations.values()];
  // A typed email address has no `isGroup` value, so a single address counts as a direct chat too.
  const isDirect = picked.length === 1 && !picked[0]?.isGroup;
  // Applies to exactly one chosen person. With a second person the chat is no longer direct and
  // the refusal disappears.
  const isRefused = isDirect && conf.AllowPrivateChats === false;
  // The field appears from the second chosen entry on. It stays when the user goes back to one
  // entry but has already typed a name, so that the name isn't dropped unnoticed.
  const hasName = canCreateChannels && (picked.length > 1 || name !== '');
  const canStart = picked.length > 0 && !isRefused && !isProcessingSubmit;
  const rows = useMemo(() => conversationRows(recentConversations, known), [recentConversations, known]);
  // Depends on the identity of the Map. The reducer has to store a new Map for each change,
  // because one that is changed in place would leave the old chips on screen.
  const chips = useMemo(() => conversationChips(selectedConversations.values(), known), [selectedConversations, known]);

  const pick = (entry: PickerEntry) => {
    dispatch(setSelectedConversation(entry));
    startOver();
  };
  // `canStart` is checked in the callback as well as on the button, so a send that doesn't come
  // from the button is held back too. A hidden name field gives an empty name: one chosen group is
  // then opened itself, while two people and " Team A " give "Team A".
  const {
    send: start,
    isWaiting,
    leftOutProps,
  } = useSubmitWhenAdded(() => canStart && onStart(hasName ? name.trim() : ''), query);
  // The list is up to date when the response for exactly the trimmed query has arrived. With "Ann"
  // typed and "An" listed, or with a request still running, this is false.
  const { text, onText, onEnter } = useFirstByEnter({
    query,
    onQuery: setQuery,
    isUpToDate: listed?.text === query.trim(),
    // Returns whether there were rows to take from, not whether one was picked. If all matches are
    // already chosen, nothing is added but the result is still true.
    take() {
      if (hasFailed) return false;
      const first = firstUnselected(rows, query, ({ value }) => selectedConversations.has(entryKey(value)));
      if (first) pick(first.value);
      return rows.length > 0;
    },
  });

  return (
    <>
      <form
        className={styles.body}
        onSubmit={(event) => {
          // Without this, the browser would submit the form itself and reload the page.
          event.preventDefault();
          start();
        }}
      >
        <div className={styles.whom}>
          <PeopleChipsInput
            inputRef={input}
            chips={chips}
            query={text}
            onQuery={onText}
            onClear={() => onText('')}
            onRemove={(key) => dispatch(removeSelectedConversation(key))}
            onEmail={(address) => {
              // The address becomes a chip at once, so its text has to leave the field. The lookup
              // of a colleague continues in the background.
              onText('');
              void dispatch(addAddressToStartChatAsync(address));
            }}
            onEnter={onEnter}
          />
          <Button
            type="submit"
            disabled={!canStart}
            loading={isProcessingSubmit || isWaiting}
            loaderProps={{ type: 'oval' }}
            data-testid="start-chat-go"
          >
            {translator.__('go_word')}
          </Button>
        </div>
        {canImport && <SeveralNamesHint text={text} onFindAll={onImport} />}
        {(canImport || canCopy) && (
          <div className={styles.ways}>
            {canImport && <MemberImportLink onClick={() => onImport('')} />}
            {canCopy && <MemberImportLink copy onClick={onCopy} />}
          </div>
        )}
        {hasName && (
          <TextInput
            ref={nameRef}
            label={
              <>
                {translator.__('chat_new_message_name_label')}{' '}
                <small className={styles.optional}>{translator.__('chat_optional')}</small>
              </>
            }
            description={fillTemplate('chat_new_message_name_help', { limit })}
            inputWrapperOrder={['label', 'input', 'description', 'error']}
            placeholder={translator.__('chat_new_message_name_placeholder')}
            error={nameError}
            autoComplete="off"
            dir="auto"
            maxLength={CHANNEL_NAME_LENGTH}
            value={name}
            data-testid="start-chat-name"
            onChange={({ currentTarget }) => onName(currentTarget.value)}
          />
        )}
        <div>
          <Button
            variant="subtle"
            size="compact-sm"
            ms="calc(-1 * var(--space-2))"
            leftSection={<Icon icon={CalendarClock} size={16} />}
            aria-describedby={shiftHelpId}
            onClick={() => {
              // This dialog closes first, so that the focus returns to the button that has opened it. The next dialog
              // can then return the focus there too.
              flushSync(() => dispatch(toggleStartChatModal(false)));
              // `flushSync` has already rendered the closed dialog at this point. Without it,
              // React would batch both changes of this click into one render.
              dispatch(openOnShiftFinder());
            }}
          >
            {translator.__('chat_message_whos_on_shift_link')}
          </Button>
          <p id={shiftHelpId} className={styles.help}>
            {translator.__('chat_message_whos_on_shift_help')}
          </p>
        </div>
        {isRefused && (
          <p className={styles.refusal} role="alert">
            {translator.__('one_to_one_chat_unavailable_text')}
          </p>
        )}
        {failure && (
          <Alert color="red" p="sm" role="alert" data-testid="start-chat-error">
            <span dir="auto">{failure}</span>
          </Alert>
        )}
        <div className={styles.results}>
          {hasFailed ? (
            <ListPlaceholder state="failed" onRetry={() => void load(searched)} />
          ) : (
            <PeoplePickerList
              rows={rows}
              heading={searched ? undefined : translator.__('recent_conversations')}
              inputRef={input}
              loading={isLoading}
              notFoundQuery={searched && searched === query.trim() ? searched : undefined}
              onPick={pick}
            />
          )}
        </div>
      </form>
      <DiscardChangesDialog {...leftOutProps} />
    </>
  );
}
