/*
 * Shows who has reacted to a message, with a tab for everybody and one for each reaction if there
 * are at least two. The parent holds the chosen tab, the people and the open state; this component
 * derives the rows and asks for the people when the dialog opens or the set of reactors changes.
 * Until that request has ended, rows without a name are shown as loading.
 */
import { Tabs } from '@mantine/core';
import { type CSSProperties, useEffect, useState } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { translator } from '../../foundation/text/translator';
import type { Person } from '../../server/chatAdapters/records';
import { ReactionIcon } from './ReactionIcon';
import styles from './ReactionsModal.module.css';
import { ReactorRow } from './ReactorRow';
import { ALL_REACTIONS, type GivenReaction, reactorRows } from './reactorRows';

interface ReactionsModalProps {
  isOpen: boolean;
  reactions: readonly GivenReaction[];
  activeTab: string;
  findPerson: (id: number) => Person | undefined;
  currentUserId: string | number | null;
  close: () => void;
  setActiveTab: (tab: string) => void;
  lookUpReactors: (ids: number[]) => Promise<void>;
  openReactorProfile: (id: number) => void;
}

export function ReactionsModal(props: ReactionsModalProps) {
  const { isOpen, reactions, currentUserId, findPerson, lookUpReactors } = props;
  const everybody = reactorRows(reactions, ALL_REACTIONS, currentUserId);
  const hasTabs = reactions.length > 1;
  // The chosen tab can disappear while the dialog is open, when the last person takes that
  // reaction back. The dialog then falls back to the tab for everybody, without changing the
  // parent's state.
  const isTab = hasTabs && reactions.some(({ key }) => key === props.activeTab);
  const tab = isTab ? props.activeTab : ALL_REACTIONS;
  const rows = isTab ? reactorRows(reactions, tab, currentUserId) : everybody;

  // Holds the IDs for which the last request ended, not a plain flag. When another person reacts,
  // ids changes from "4,9" to "4,9,12", the two strings differ, and missing names count as loading
  // again.
  const [settledIds, setSettledIds] = useState('');
  // A string compares by value, so a render with the same people doesn't start the effect again,
  // which a new array would. It is built from everybody, so switching tabs sends no request
  // either.
  const ids = everybody.map(({ id }) => id).join();
  useEffect(() => {
    if (!isOpen || !ids) return;
    let isWanted = true;
    // Runs after success and failure alike, so a failed request doesn't leave rows loading
    // forever. A result that arrives after the cleanup is ignored.
    const settle = () => isWanted && setSettledIds(ids);
    lookUpReactors(ids.split(',').map(Number)).then(settle, settle);
    return () => {
      isWanted = false;
    };
  }, [isOpen, ids, lookUpReactors]);

  const title = (
    <>
      {translator.__('chat_reactions_title')}
      {!hasTabs && <span className={styles.muted}> {everybody.length}</span>}
    </>
  );
  // The style takes the number of all reactors and not of the visible rows, so the value stays the
  // same when the tab changes.
  const list = (
    <ul className={styles.list} style={{ '--reactors': everybody.length } as CSSProperties}>
      {rows.map((row) => (
        <ReactorRow
          key={row.id}
          row={row}
          person={findPerson(row.id)}
          lookupSettled={settledIds === ids}
          showReactions={tab === ALL_REACTIONS}
          onOpen={props.openReactorProfile}
        />
      ))}
    </ul>
  );
  return (
    <Dialog opened={isOpen} isPassing onClose={props.close} title={title} size="sm">
      {hasTabs ? (
        <Tabs
          id="reactions-modal"
          value={tab}
          onChange={(next) => next && props.setActiveTab(next)}
          activateTabWithKeyboard
        >
          <Tabs.List className={styles.tabs}>
            <Tabs.Tab value={ALL_REACTIONS}>
              {translator.__('chat_reactions_all')} <span className={styles.muted}>{everybody.length}</span>
            </Tabs.Tab>
            {reactions.map(({ key, label, iconUrl, userIds }) => (
              <Tabs.Tab key={key} value={key} title={label} aria-label={`${label} ${userIds.length}`}>
                <ReactionIcon emoji={key} iconUrl={iconUrl} />
                <span className={styles.muted}> {userIds.length}</span>
              </Tabs.Tab>
            ))}
          </Tabs.List>
          <Tabs.Panel value={tab}>{list}</Tabs.Panel>
        </Tabs>
      ) : (
        list
      )}
    </Dialog>
  );
}
