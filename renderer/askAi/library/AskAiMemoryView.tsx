/*
 * Shows the facts that a memory store returned, with a search field, a total and buttons that
 * delete one fact or all of them. The facts, their total and the load status come in as props, and
 * user actions go out through callbacks, so the list changes only when the parent passes new
 * props. Local state covers just the search text, the open confirmation and the busy state of a
 * row. Search text is shown at once but reported after a typing pause, while deleting everything
 * first goes through a confirmation dialog.
 */
import { Button } from '@mantine/core';
import { Brain, ExternalLink, Info } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { SearchField } from '../../foundation/controls/SearchField';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { RecorderConfirmDialog } from '../../recorder/dialogs/RecorderConfirmDialog';
import type { AskAiMemoryFact } from '../records/askAiRecords';
import type { AskAiState } from '../state/askAiState';
import styles from './askAiLists.module.css';
import { LoadingMessage } from './LoadingMessage';

type AskAiMemoryViewProps = AskAiState['memory'] & {
  onSearch: (query: string) => void;
  /** Resolves when the server has responded. */
  onForget: (factId: number) => Promise<void>;
  onForgetAll: () => void;
  onOpenInBrowser?: () => void;
};

/**
 * Shared with the test, which advances its fake clock by the same 300 ms. Change both together.
 */
const SEARCH_AFTER_MS = 300;

/**
 * Builds the small line under a fact from the parts that exist. A fact with only a category "Food"
 * gives "Food", without a stray separator, and a fact with none of the three gives an empty
 * string.
 */
function factDetails({ factType, category, rememberedAt }: AskAiMemoryFact): string {
  // The check in front keeps a missing time away from the formatter, and the falsy result is then
  // dropped by the filter below.
  const date = rememberedAt && formatInZone(rememberedAt, getUserTimeZone(), { dateStyle: 'medium' });
  return [factType, category, date && fillTemplate('ask_ai_memory_remembered', { date })].filter(Boolean).join(' · ');
}

/**
 * Each row has its own busy state, so several facts can be deleted at the same time without
 * blocking each other.
 */
function FactRow({ fact, onForget }: { fact: AskAiMemoryFact; onForget: () => Promise<void> }) {
  const forget = translator.__('ask_ai_memory_forget');
  const [isBusy, setBusy] = useState(false);
  const run = async () => {
    setBusy(true);
    await onForget();
    // This matters when the fact is still listed after the response: its button becomes usable
    // again for another try.
    setBusy(false);
  };
  return (
    <li className={styles.row}>
      <div className={styles.text} dir="auto">
        {fact.content}
        <span className={styles.detail}>{factDetails(fact)}</span>
      </div>
      <Button
        size="xs"
        variant="default"
        aria-label={`${forget}: ${fact.content}`}
        // Without this, users would click again on a slow network, and delete the next fact, which has moved up.
        loading={isBusy}
        onClick={() => void run()}
      >
        {forget}
      </Button>
    </li>
  );
}

/** Lists what the assistant remembers about the user. The user can delete single facts or all of them. */
export function AskAiMemoryView(props: AskAiMemoryViewProps) {
  const { facts, total, enabled, status, onSearch, onForget, onForgetAll, onOpenInBrowser } = props;
  const [search, setSearch] = useState('');
  const [isAsking, setAsking] = useState(false);
  const atPause = useTypingPause(SEARCH_AFTER_MS);
  // Typing and the clear button both come through here, so clearing also reports an empty search
  // after the pause.
  const change = (text: string) => {
    setSearch(text);
    // Only the reported query is trimmed. The field keeps " oat " as typed, because trimming the
    // state would remove a space before the user could type the next word.
    atPause(() => onSearch(text.trim()));
  };
  // Loading and error messages replace the list only when there are no facts. With facts present,
  // the rows stay visible whatever the status is, for example during a new search. The empty
  // message is what remains when neither of the two flags below applies.
  const isEmpty = facts.length === 0;
  const isWaiting = isEmpty && status === 'loading';
  const hasFailed = isEmpty && status === 'error';
  return (
    <div className={styles.view}>
      <div className={styles.bar}>
        <SearchField
          value={search}
          placeholder={translator.__('ask_ai_memory_search')}
          onChange={change}
          onClear={() => change('')}
        />
        <span className={styles.count} role="status">
          {fillTemplate('ask_ai_memory_count', { n: total })}
        </span>
        {onOpenInBrowser && (
          <Button
            className={styles.end}
            size="xs"
            variant="subtle"
            rightSection={<Icon icon={ExternalLink} size={14} />}
            onClick={onOpenInBrowser}
          >
            {translator.__('ask_ai_memory_org')}
          </Button>
        )}
        <Button
          className={onOpenInBrowser ? undefined : styles.end}
          size="xs"
          variant="outline"
          color="red"
          disabled={total === 0}
          onClick={() => setAsking(true)}
        >
          {translator.__('ask_ai_memory_forget_all')}
        </Button>
      </div>
      <div className={styles.body}>
        {!enabled && (
          <p className={styles.note}>
            <Icon icon={Info} size={14} />
            {translator.__('ask_ai_memory_disabled')}
          </p>
        )}
        {isWaiting && <LoadingMessage />}
        {hasFailed && (
          <ListPlaceholder
            state="failed"
            text={translator.__('ask_ai_memory_failed')}
            onRetry={() => onSearch(search.trim())}
          />
        )}
        {isEmpty && !isWaiting && !hasFailed && (
          <ListPlaceholder
            state="empty"
            icon={Brain}
            text={translator.__(search.trim() ? 'ask_ai_memory_no_match' : 'ask_ai_memory_empty')}
          />
        )}
        {!isEmpty && (
          <ul className={styles.rows}>
            {facts.map((fact) => (
              <FactRow key={fact.id} fact={fact} onForget={() => onForget(fact.id)} />
            ))}
          </ul>
        )}
      </div>
      <RecorderConfirmDialog
        isOpen={isAsking}
        title={translator.__('ask_ai_memory_forget_all_title')}
        body={translator.__('ask_ai_memory_forget_all_body')}
        confirmLabel={translator.__('ask_ai_memory_forget_all')}
        danger
        onConfirm={() => {
          // Closes the dialog without waiting for the deletion, since onForgetAll returns nothing
          // to wait for.
          setAsking(false);
          onForgetAll();
        }}
        onCancel={() => setAsking(false)}
      />
    </div>
  );
}
