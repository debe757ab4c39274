/*
 * Shows either a search field with the matching groups or, once a group is chosen, a chip with a
 * button that removes it. The parent owns the group, the query and the results, and learns of
 * changes through `onQuery` and `onPick`. The field and the chip replace each other, so a choice
 * made here is noted in a ref until an effect has moved the focus to the new control.
 */
import { TextInput } from '@mantine/core';
import { UsersRound, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import picker from '../../people/picker/PeoplePicker.module.css';
import type { ChannelGroup, ChannelGroups } from '../createChannel';
import styles from './CreateChannelModal.module.css';

interface GroupPickerProps {
  group: ChannelGroup | null;
  query: string;
  found: ChannelGroups;
  searching: boolean;
  onQuery: (query: string) => void;
  onPick: (group: ChannelGroup | null) => void;
}

/** Selects a group of the company's directory. Its people become the channel's members. */
export function GroupPicker(props: GroupPickerProps) {
  const { group, query, found, searching, onQuery, onPick } = props;
  const box = useRef<HTMLDivElement>(null);
  // A ref and not state, because setting it must not cause a render. It tells a choice made in
  // this component from a group that the parent has set.
  const hasChosen = useRef(false);
  const choose = (chosen: ChannelGroup | null) => {
    hasChosen.current = true;
    onPick(chosen);
  };
  const { groups, error, hasMore } = found;
  // An error from the previous search stays hidden while a new search is running.
  const hasFailed = error !== null && !searching;
  // A failed search is passed on as if it were still running, so that the hook doesn't take its
  // empty result for a finished search.
  const { fieldProps, listProps } = useMatches({
    query,
    isSearching: searching || hasFailed,
    matches: groups.map((each) => ({
      key: each.id,
      name: each.name,
      picture: <Icon icon={UsersRound} />,
      take: () => choose(each),
    })),
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the group changes, the focused control is replaced, and the new one must get the focus
  useEffect(() => {
    // Finds the chip's remove button after a choice and the search field after a removal. On mount
    // the flag is false, so opening the form doesn't pull the focus here.
    if (hasChosen.current) box.current?.querySelector<HTMLElement>('input, button')?.focus();
    hasChosen.current = false;
  }, [group]);
  if (group) {
    return (
      <div ref={box}>
        <span className={picker.chip}>
          <Icon icon={UsersRound} size={16} />
          <span className={picker.name} dir="auto" title={group.name}>
            {group.name}
          </span>
          <button
            type="button"
            aria-label={fillTemplate('chat_remove_person', { name: group.name })}
            onClick={() => choose(null)}
          >
            <Icon icon={X} size={14} />
          </button>
        </span>
      </div>
    );
  }
  const label = translator.__('chat_group_label');
  // A query of blanks becomes empty and gets the general message instead of one that quotes it.
  const typed = query.trim();
  return (
    <div ref={box}>
      <TextInput
        aria-label={label}
        placeholder={translator.__('chat_group_search_placeholder')}
        dir="auto"
        autoComplete="off"
        value={query}
        rightSection={searching && <Spinner size={16} />}
        onChange={({ currentTarget }) => onQuery(currentTarget.value)}
        {...fieldProps}
      />
      {hasFailed && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      <MatchList {...listProps} label={label} />
      {groups.length === 0 && !searching && !hasFailed && (
        <p role="status" className={picker.empty}>
          {typed ? (
            <HighlightedQueryText text={translator.__('chat_no_groups_matching')} value={typed} />
          ) : (
            translator.__('chat_no_groups_to_follow')
          )}
        </p>
      )}
      <p className={styles.help}>{translator.__(hasMore ? 'chat_group_search_help' : 'chat_choose_a_group')}</p>
    </div>
  );
}
