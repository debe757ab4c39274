import { type KeyboardEvent, type RefObject, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { focusComposer } from '../../composer/focus/focusComposer';
import { SearchField } from '../../foundation/controls/SearchField';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { setChatSearchString } from '../lifecycle/chatUpdates';
import { clearChatSearch, endChatSearch, unfoldForSearch } from './clearChatSearch';

interface ChatSearchBoxProps {
  inputRef: RefObject<HTMLInputElement | null>;
  /** Focuses the first row on Arrow Down, and opens it on Enter. */
  onKeyDown: (event: KeyboardEvent) => void;
}

/** The search box for chats, or for the messages of one conversation. */
export function ChatSearchBox({ inputRef, onKeyDown }: ChatSearchBoxProps) {
  const dispatch = useDispatch<AppDispatch>();
  const text = useSelector((state: RootState) => state.chats.chatSearchString);
  const scope = useSelector((state: RootState) => state.chatNavigation.searchScope);
  const isBusy = useSelector((state: RootState) => state.chatNavigation.isShowLoader);
  const placeholder = translator.__(scope ? 'chat_search_messages' : 'search_chats');
  const label = scope?.name ? fillTemplate('chat_search_messages_in', { name: scope.name }) : placeholder;

  useEffect(() => {
    // If another element already has the keyboard focus, the search box doesn't take it away.
    if (document.activeElement === document.body) inputRef.current?.focus();
  }, [inputRef]);

  const isScoped = Boolean(scope?.roomId);
  const askedAt = scope?.requestedAt;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when the same conversation is requested again
  useEffect(() => {
    if (isScoped) inputRef.current?.focus();
  }, [inputRef, isScoped, scope?.roomId, askedAt]);

  const type = (typed: string) => {
    dispatch(setChatSearchString(typed));
    dispatch(typed.trim() ? unfoldForSearch() : endChatSearch());
  };
  const clear = () => {
    dispatch(clearChatSearch());
    inputRef.current?.focus();
  };
  const leaveScope = () => {
    dispatch(clearChatSearch());
    focusComposer();
  };
  return (
    <SearchField
      inputRef={inputRef}
      value={text}
      placeholder={placeholder}
      label={label}
      isBusy={isBusy}
      onChange={type}
      onClear={clear}
      onEscape={isScoped ? leaveScope : undefined}
      onKeyDown={onKeyDown}
    />
  );
}
