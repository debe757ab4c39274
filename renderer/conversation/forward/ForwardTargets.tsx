/*
 * Renders the search field and the list of conversations to choose from. Typed text goes through
 * `useMatches` to `onQuery`, and the results come back in `forward`. They are joined with the
 * conversations that are already selected, so that a new search doesn't hide these. The same
 * joined list serves the keyboard and the pointer.
 */
import { Loader, TextInput } from '@mantine/core';
import { Search } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './ForwardModal.module.css';
import { FORWARD_TARGET_LIMIT, type ForwardState, type ForwardTarget } from './forwardState';
import { forwardTargetMatch } from './forwardTargetMatch';

interface ForwardTargetsProps {
  forward: ForwardState;
  onQuery: (query: string) => void;
  onToggle: (target: ForwardTarget) => void;
}

/**
 * Gives the limit, and the number of selected conversations once there are some, as in "Up to 5
 * conversations · 5 selected". With none selected, `count` is false and the filter removes it
 * together with the separator.
 */
function hintOf({ selected }: ForwardState): string {
  const limit = fillTemplate('chat_forward_up_to', { count: FORWARD_TARGET_LIMIT });
  const count = selected.length > 0 && fillTemplate('chat_forward_n_selected', { count: selected.length });
  return [limit, count].filter(Boolean).join(' · ');
}

/**
 * Searches for conversations and lets the user select some. Selected conversations stay in the list when the user
 * searches again.
 */
export function ForwardTargets({ forward, onQuery, onToggle }: ForwardTargetsProps) {
  const { query, results, searching, selected, sending, error } = forward;
  // Selected conversations that the current results lack. Those that are in the results are left
  // out here, since they would otherwise appear twice.
  const earlier = selected.filter(({ roomId }) => !results.some((result) => result.roomId === roomId));
  const matches = [...earlier, ...results].map((target) => ({
    ...forwardTargetMatch(target, selected),
    // Choosing a row does nothing during sending, so the selection can't change under a running
    // request.
    take: () => !sending && onToggle(target),
  }));
  // With a search text, `first` skips the earlier selections, so that Enter takes the best result.
  // If Bob is selected and the user searches for "Ann", the rows are Bob, Ann, Annex, and `first`
  // is 1, which is Ann.
  const { text, onText, fieldProps, listProps } = useMatches({
    query,
    onQuery,
    matches,
    isSearching: searching,
    first: query ? earlier.length : 0,
  });
  // Replaces the handler from `fieldProps`, so it has to come after the spread. Keys with Ctrl or
  // Cmd are kept from the list: Ctrl+Enter should reach the dialog and send, without also choosing
  // the active row.
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (!event.ctrlKey && !event.metaKey) fieldProps.onKeyDown(event);
  };
  const hint = hintOf(forward);
  return (
    <>
      <TextInput
        data-autofocus
        {...fieldProps}
        aria-label={translator.__('chat_forward_search_placeholder')}
        placeholder={translator.__('chat_forward_search_placeholder')}
        leftSection={<Icon icon={Search} size={16} />}
        rightSection={searching && matches.length > 0 && <Loader size={14} />}
        dir="auto"
        autoComplete="off"
        disabled={sending}
        value={text}
        onChange={({ currentTarget }) => onText(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <p className={styles.hint} role="status">
        {hint}
      </p>
      <div className={styles.targets}>
        <MatchList
          {...listProps}
          label={translator.__(forward.source.kind ? 'recorder_send_to_chat' : 'chat_forward_to')}
          takesSeveral
        />
        {matches.length === 0 && searching && <Loader size="sm" className={styles.face} />}
        {matches.length === 0 && !searching && !error && (
          <p className={styles.face}>{translator.__('chat_forward_no_conversations')}</p>
        )}
      </div>
    </>
  );
}
