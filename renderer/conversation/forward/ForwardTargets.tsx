import { Loader, TextInput } from '@mantine/core';
import { Search } from 'lucide-react';
import type { RefObject } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './ForwardModal.module.css';
import { ForwardTargetRow } from './ForwardTargetRow';
import { FORWARD_TARGET_LIMIT, type ForwardState, type ForwardTarget } from './forwardState';
import { useTargetKeys } from './useTargetKeys';

interface ForwardTargetsProps {
  forward: ForwardState;
  onQuery: (query: string) => void;
  onToggle: (target: ForwardTarget) => void;
  isChoiceAwaited: RefObject<boolean>;
}

const LIST_ID = 'forward-targets';

function hintOf({ selected }: ForwardState): string {
  const limit = fillTemplate('chat_forward_up_to', { count: FORWARD_TARGET_LIMIT });
  const count = selected.length > 0 && fillTemplate('chat_forward_n_selected', { count: selected.length });
  return [limit, count].filter(Boolean).join(' · ');
}

/** Finds conversations and ticks them. What is ticked stays in sight, whatever is searched for next. */
export function ForwardTargets({ forward, onQuery, onToggle, isChoiceAwaited }: ForwardTargetsProps) {
  const { query, results, searching, selected, sending, error } = forward;
  const isSelected = ({ roomId }: ForwardTarget) => selected.some((other) => other.roomId === roomId);
  const earlier = selected.filter(({ roomId }) => !results.some((result) => result.roomId === roomId));
  const targets = [...earlier, ...results];
  const firstResult = earlier.length;
  const search = { query, searching, hasFailed: error !== null, isChoiceAwaited };
  const { active, onKeyDown, onPoint } = useTargetKeys({ targets, firstResult, onToggle, ...search });
  const rowId = (target: ForwardTarget | undefined) => target && `${LIST_ID}-${target.roomId}`;
  const hint = hintOf(forward);
  return (
    <>
      <TextInput
        data-autofocus
        role="combobox"
        aria-expanded
        aria-controls={LIST_ID}
        aria-activedescendant={rowId(targets[active])}
        aria-label={translator.__('chat_forward_search_placeholder')}
        placeholder={translator.__('chat_forward_search_placeholder')}
        leftSection={<Icon icon={Search} size={16} />}
        rightSection={searching && targets.length > 0 && <Loader size={14} />}
        dir="auto"
        autoComplete="off"
        disabled={sending}
        value={query}
        onChange={({ currentTarget }) => onQuery(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <p className={styles.hint} role="status">
        {hint}
      </p>
      <div
        id={LIST_ID}
        role="listbox"
        aria-multiselectable
        aria-label={translator.__(forward.source.kind ? 'recorder_send_to_chat' : 'chat_forward_to')}
        className={styles.targets}
      >
        {targets.map((target, place) => (
          <ForwardTargetRow
            key={target.roomId}
            id={rowId(target) as string}
            target={target}
            checked={isSelected(target)}
            full={selected.length >= FORWARD_TARGET_LIMIT}
            isActive={place === active}
            onPoint={onPoint}
            onToggle={(chosen) => !sending && onToggle(chosen)}
          />
        ))}
        {targets.length === 0 && searching && <Loader size="sm" className={styles.face} />}
        {targets.length === 0 && !searching && !error && (
          <p className={styles.face}>{translator.__('chat_forward_no_conversations')}</p>
        )}
      </div>
    </>
  );
}
