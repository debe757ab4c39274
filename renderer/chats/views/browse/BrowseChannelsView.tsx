/*
 * Shows the channels of the company with a search field, a sort order, tabs, rows and a pager.
 * Everything shown comes from the props, and each change by the user goes out through a callback.
 * `Controls` and `Rows` are siblings, so the search field stays in place while the rows give way
 * to a failure message.
 */
import { Button, Select, Tabs } from '@mantine/core';
import { Compass, Hash, Plus } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { browseRange } from '../../../channels/channelsSelectors';
import type { BrowseFilter, BrowseQuery, BrowseSort, BrowseState } from '../../../channels/channelsSlice';
import { Icon } from '../../../foundation/controls/Icon';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { SearchField } from '../../../foundation/controls/SearchField';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { ChannelRow } from '../../../server/chatAdapters/records';
import { ChatViewPane } from '../shared/ChatViewPane';
import { ErrorLine } from '../shared/ErrorLine';
import listStyles from '../shared/ViewList.module.css';
import { BrowseChannelRow } from './BrowseChannelRow';
import styles from './BrowseChannelsView.module.css';

/**
 * The tabs appear in this order. The second items are text keys, which are translated only when
 * rendering.
 */
const tabs: readonly (readonly [BrowseFilter, string])[] = [
  ['all', 'chat_browse_tab_all'],
  ['mine', 'chat_browse_tab_mine'],
  ['archived', 'chat_browse_tab_archived'],
];

/**
 * The dropdown list offers the orders in this sequence.
 */
const sorts: readonly (readonly [BrowseSort, string])[] = [
  ['members', 'chat_browse_sort_members'],
  ['activity', 'chat_browse_sort_activity'],
  ['name', 'chat_browse_sort_name'],
  ['newest', 'chat_browse_sort_newest'],
];

/**
 * Used only without a search text. A search that finds nothing has its own text, whatever the tab.
 */
const emptyTexts: Record<BrowseFilter, string> = {
  all: 'chat_browse_empty_all',
  mine: 'chat_browse_empty_mine',
  archived: 'chat_browse_empty_archived',
};

interface BrowseChannelsViewProps {
  browse: BrowseState;
  canCreate: boolean;
  /** The text in the search field. `browse.q` gets it only after a pause in typing. */
  query: string;
  onQuery: (query: string) => void;
  /**
   * Takes only the fields that change, such as `{ page: 2 }`. A call without an argument is how
   * the user retries after a failure.
   */
  onBrowse: (change?: Partial<BrowseQuery>) => void;
  onJoin: (row: ChannelRow) => void;
  onOpen: (row: ChannelRow) => void;
  onCreate: () => void;
  onDismissError: () => void;
  onClose: () => void;
}

/** Escape in an open dropdown list closes only that list, and not the whole view. */
function keepViewOpen(event: KeyboardEvent): void {
  // The handlers of the field itself run before this one, but React updates the page only
  // afterwards. So the attribute still tells whether the list was open when the key was pressed.
  const isListOpen = (event.target as Element).getAttribute('aria-expanded') === 'true';
  // The event still bubbles. The view stays open only if whatever closes it respects
  // `defaultPrevented`.
  if (event.key === 'Escape' && isListOpen) event.preventDefault();
}

function Controls({ browse, query, onQuery, onBrowse }: BrowseChannelsViewProps) {
  const { filter, sort, counts, page } = browse;
  const sortLabel = translator.__('chat_browse_sort_label');
  // The effect below scrolls to this element. `nearest` moves nothing if the controls are already
  // in sight, and `void` drops the result, since an effect may return only a cleanup function.
  const element = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new page is shown from its top
  useEffect(() => void element.current?.scrollIntoView({ block: 'nearest' }), [page]);
  // A sort order that isn't in the list is shown as `members`. Another order or tab goes back to
  // page 1, since page 3 of one list means nothing in another. The checks of `value` skip the null
  // that both controls may report.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only handles keys of the fields inside
    <div ref={element} className={styles.controls} onKeyDown={keepViewOpen}>
      <div className={styles.search}>
        <SearchField
          value={query}
          placeholder={translator.__('chat_browse_search_placeholder')}
          onChange={onQuery}
          onClear={() => onQuery('')}
        />
        <Select
          className={styles.sort}
          size="xs"
          aria-label={sortLabel}
          title={sortLabel}
          data={sorts.map(([value, label]) => ({ value, label: translator.__(label) }))}
          value={sorts.some(([value]) => value === sort) ? sort : 'members'}
          allowDeselect={false}
          checkIconPosition="right"
          onChange={(value) => value && onBrowse({ sort: value as BrowseSort, page: 1 })}
        />
      </div>
      <Tabs value={filter} onChange={(value) => value && onBrowse({ filter: value as BrowseFilter, page: 1 })}>
        <Tabs.List>
          {tabs.map(([value, label]) => (
            <Tabs.Tab key={value} value={value} rightSection={<span className={styles.count}>{counts[value]}</span>}>
              {translator.__(label)}
            </Tabs.Tab>
          ))}
        </Tabs.List>
      </Tabs>
    </div>
  );
}

function Pager({ browse, onBrowse }: Pick<BrowseChannelsViewProps, 'browse' | 'onBrowse'>) {
  const { page, hasMore, status } = browse;
  // Without a range there is nothing to page through, so the pager disappears.
  const range = browseRange(browse);
  if (!range) return null;
  // Both buttons wait for the response. They count from the page of this render, so a second click
  // before then would request the same page again.
  const isLoading = status === 'loading';
  return (
    <div className={styles.pager}>
      <span role="status">{fillTemplate('chat_browse_showing', range)}</span>
      <Button
        size="compact-sm"
        variant="default"
        disabled={page <= 1 || isLoading}
        onClick={() => onBrowse({ page: page - 1 })}
      >
        {translator.__('chat_previous')}
      </Button>
      <Button
        size="compact-sm"
        variant="default"
        disabled={!hasMore || isLoading}
        onClick={() => onBrowse({ page: page + 1 })}
      >
        {translator.__('chat_next')}
      </Button>
    </div>
  );
}

function Rows(props: BrowseChannelsViewProps) {
  const { browse, onBrowse, onJoin, onOpen, onDismissError } = props;
  const { status, rows, error, q, filter, joining } = browse;
  // A failed load replaces the rows and the pager. An error with any other status leaves them in
  // place and appears above them, where the user can dismiss it.
  if (status === 'failed') {
    const text = error || translator.__('chat_browse_load_failed');
    return <ListPlaceholder state="failed" text={text} onRetry={() => onBrowse()} />;
  }
  // `q` is the text that was last searched for, not the one being typed, so the message fits the
  // rows.
  const emptyText = translator.__(q ? 'chat_browse_empty_search' : emptyTexts[filter]);
  // While another page loads, the old rows stay, dimmed. The placeholder for loading appears only
  // if there are none.
  return (
    <>
      {error && (
        <div className={styles.error}>
          <ErrorLine text={error} onDismiss={onDismissError} />
        </div>
      )}
      {rows.length === 0 && status === 'loading' && <ListPlaceholder state="loading" />}
      {rows.length === 0 && status === 'ready' && <ListPlaceholder state="empty" icon={Hash} text={emptyText} />}
      <ul className={`${listStyles.list} ${status === 'loading' ? styles.dimmed : ''}`}>
        {rows.map((row) => (
          <BrowseChannelRow
            key={row.id}
            row={row}
            isJoining={joining.includes(row.id)}
            onJoin={onJoin}
            onOpen={onOpen}
          />
        ))}
      </ul>
      <Pager browse={browse} onBrowse={onBrowse} />
    </>
  );
}

export function BrowseChannelsView(props: BrowseChannelsViewProps) {
  const { browse, canCreate, onCreate, onClose } = props;
  // Creating a channel is offered only with `canCreate`. Otherwise `controls` is false, for which
  // React renders nothing.
  return (
    <ChatViewPane
      icon={Compass}
      heading={translator.__('chat_browse_channels')}
      isBusy={browse.status === 'loading'}
      onClose={onClose}
      controls={
        canCreate && (
          <Button size="compact-md" variant="default" leftSection={<Icon icon={Plus} size={16} />} onClick={onCreate}>
            {translator.__('chat_create_a_channel')}
          </Button>
        )
      }
    >
      <Controls {...props} />
      <Rows {...props} />
    </ChatViewPane>
  );
}
