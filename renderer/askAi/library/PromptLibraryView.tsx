/*
 * Lists prompts that the user can pick, narrowed by a search text and a source filter. Both
 * filters live in local state and work on the prompts already passed in, so changing them sends no
 * request. The parent supplies the prompts and their load status, and receives the id of the
 * chosen prompt. Loading and failure messages depend on the unfiltered prompts, whereas the empty
 * message depends on the filtered ones.
 */
import { Button } from '@mantine/core';
import { ExternalLink, LibraryBig } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { FilterChoice } from '../../foundation/controls/FilterChoice';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { SearchField } from '../../foundation/controls/SearchField';
import { isTextField } from '../../foundation/inputGuard/writing';
import { translator } from '../../foundation/text/translator';
import type { AskAiPrompt } from '../records/askAiRecords';
import type { AskAiLoadStatus } from '../state/askAiState';
import styles from './askAiLists.module.css';
import { LoadingMessage } from './LoadingMessage';

interface PromptLibraryViewProps {
  prompts: readonly AskAiPrompt[];
  status: AskAiLoadStatus;
  /** True when there are more prompts than the server has sent. */
  truncated: boolean;
  onUse: (promptId: number) => void;
  onRetry?: () => void;
  onOpenInBrowser?: () => void;
}

type Source = 'all' | AskAiPrompt['source'];

/**
 * Sets the order of the filter choices. A source added to the prompt type must also be added here
 * to be selectable, and needs its own translation.
 */
const sources: readonly Source[] = ['all', 'tenant', 'system'];
/**
 * The translation key is put together at run time, for example "ask_ai_prompts_source_tenant", so
 * searching the code for the whole key won't lead here.
 */
const sourceLabel = (source: Source) => translator.__(`ask_ai_prompts_source_${source}`);

/**
 * Keeps prompts that pass both filters, in their given order. The search ignores case and looks in
 * the name, the description and the content, even though a row doesn't show the content.
 */
function filterPrompts(prompts: readonly AskAiPrompt[], source: Source, search: string): AskAiPrompt[] {
  // The trimmed search is one phrase, not separate words: "SUM UP" finds "Sum up my chats", but
  // "chats sum" doesn't. An empty search matches every prompt, since each string includes the
  // empty string.
  const words = search.trim().toLowerCase();
  return prompts.filter(
    (prompt) =>
      (source === 'all' || prompt.source === source) &&
      [prompt.name, prompt.description, prompt.promptContent].some((text) => text.toLowerCase().includes(words)),
  );
}

function PromptRow({ prompt, onUse }: { prompt: AskAiPrompt; onUse: () => void }) {
  const { name, description, featured, source, category, agentSlug } = prompt;
  const origin = [sourceLabel(source), category, agentSlug && `@${agentSlug}`].filter(Boolean).join(' · ');
  return (
    <li className={styles.row}>
      <div className={styles.text} dir="auto">
        <span className={styles.title}>
          {name}
          {featured && <span className={styles.pill}>{translator.__('ask_ai_prompt_featured')}</span>}
        </span>
        {description && <span className={styles.detail}>{description}</span>}
        <span className={styles.detail}>{origin}</span>
      </div>
      <Button size="xs" variant="default" aria-label={`${translator.__('ask_ai_prompt_use')}: ${name}`} onClick={onUse}>
        {translator.__('ask_ai_prompt_use')}
      </Button>
    </li>
  );
}

/** A list of ready-made questions, from the company and from the product's gallery. */
export function PromptLibraryView(props: PromptLibraryViewProps) {
  const { prompts, status, truncated, onUse, onRetry, onOpenInBrowser } = props;
  const [search, setSearch] = useState('');
  const [source, setSource] = useState<Source>('all');
  // Lets the effect below focus the search field once, when the view is mounted.
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // When the user returns from another app, the message that they were writing next to this panel keeps the focus.
    if (!isTextField(document.activeElement)) field.current?.focus();
  }, []);
  // Calculated again at each render, so new prompts from the parent are filtered by the current
  // search without any syncing.
  const shown = filterPrompts(prompts, source, search);
  // Uses prompts instead of shown: a search without matches must lead to the empty message, not to
  // a spinner or a failure. Once there are prompts, they stay usable even if the status is
  // "error".
  const isWaiting = prompts.length === 0 && status === 'loading';
  const hasFailed = prompts.length === 0 && status === 'error';
  return (
    <div className={styles.view}>
      <div className={styles.bar}>
        <SearchField
          inputRef={field}
          value={search}
          placeholder={translator.__('ask_ai_prompts_search')}
          onChange={setSearch}
          onClear={() => setSearch('')}
        />
        <FilterChoice
          label={translator.__('ask_ai_prompts_source')}
          choices={sources.map((each) => [each, sourceLabel(each)])}
          value={source}
          onChange={setSource}
        />
        {onOpenInBrowser && (
          <Button
            className={styles.end}
            size="xs"
            variant="subtle"
            rightSection={<Icon icon={ExternalLink} size={14} />}
            onClick={onOpenInBrowser}
          >
            {translator.__('ask_ai_prompts_manage')}
          </Button>
        )}
      </div>
      {/* The key makes the results of each search and filter begin at the top. */}
      <div key={`${source} ${search}`} className={styles.body}>
        {isWaiting && <LoadingMessage />}
        {hasFailed && (
          <ListPlaceholder state="failed" text={translator.__('ask_ai_prompts_failed')} onRetry={onRetry} />
        )}
        {!isWaiting && !hasFailed && shown.length === 0 && (
          <ListPlaceholder state="empty" icon={LibraryBig} text={translator.__('ask_ai_prompts_empty')} />
        )}
        {shown.length > 0 && (
          <ul className={styles.rows}>
            {shown.map((prompt) => (
              <PromptRow key={prompt.id} prompt={prompt} onUse={() => onUse(prompt.id)} />
            ))}
          </ul>
        )}
        {shown.length > 0 && truncated && <p className={styles.note}>{translator.__('ask_ai_prompts_truncated')}</p>}
      </div>
    </div>
  );
}
