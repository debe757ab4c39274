import { TextInput } from '@mantine/core';
import { UsersRound, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { HighlightedQueryText } from '../../foundation/controls/HighlightedQueryText';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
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

function Results({ query, found, searching, onPick }: Omit<GroupPickerProps, 'group' | 'onQuery'>) {
  const { groups, error, hasMore } = found;
  const hasFailed = error !== null && !searching;
  const isEmpty = groups.length === 0 && !searching && !hasFailed;
  return (
    <>
      {hasFailed && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      <div className={picker.results}>
        {groups.map((group) => (
          <button key={group.id} type="button" className={picker.person} onClick={() => onPick(group)}>
            <Icon icon={UsersRound} />
            <span className={picker.name} dir="auto" title={group.name}>
              {group.name}
            </span>
          </button>
        ))}
        {isEmpty && (
          <p role="status">
            {query.trim() ? (
              <HighlightedQueryText text={translator.__('chat_no_groups_matching')} value={query.trim()} />
            ) : (
              translator.__('chat_no_groups_to_follow')
            )}
          </p>
        )}
      </div>
      <p className={styles.help}>{translator.__(hasMore ? 'chat_group_search_help' : 'chat_choose_a_group')}</p>
    </>
  );
}

/** Chooses the group of the company's directory whose people a channel has. */
export function GroupPicker(props: GroupPickerProps) {
  const { group, query, found, searching, onQuery, onPick } = props;
  const input = useRef<HTMLInputElement>(null);
  const isTakingBack = useRef(false);
  useEffect(() => {
    if (!group && isTakingBack.current) input.current?.focus();
    isTakingBack.current = false;
  }, [group]);
  if (group) {
    const takeBack = () => {
      isTakingBack.current = true;
      onPick(null);
    };
    return (
      <span className={picker.chip}>
        <Icon icon={UsersRound} size={16} />
        <span className={picker.name} dir="auto" title={group.name}>
          {group.name}
        </span>
        <button type="button" aria-label={fillTemplate('chat_remove_person', { name: group.name })} onClick={takeBack}>
          <Icon icon={X} size={14} />
        </button>
      </span>
    );
  }
  const pickFirst = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const [first] = found.groups;
    if (first && !found.error && !searching) onPick(first);
  };
  return (
    <div>
      <TextInput
        ref={input}
        aria-label={translator.__('chat_group_label')}
        placeholder={translator.__('chat_group_search_placeholder')}
        dir="auto"
        autoComplete="off"
        value={query}
        rightSection={searching && <Spinner size={16} />}
        onChange={({ currentTarget }) => onQuery(currentTarget.value)}
        onKeyDown={pickFirst}
      />
      <Results query={query} found={found} searching={searching} onPick={onPick} />
    </div>
  );
}
