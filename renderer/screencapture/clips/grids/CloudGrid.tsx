/*
 * Lays out the cloud library as a grid, with cards for dropped files ahead of the recordings. The
 * loaded list is first cleaned of recordings that already have a card or appear twice, then each
 * recording is matched with its file on this device. The loading phase, the filter and the cursor
 * decide which messages and buttons surround the grid. Focus handling relies on the order of the
 * cards.
 */
import { Button } from '@mantine/core';
import { Cloud, Trash2 } from 'lucide-react';
import { useMemo, useRef } from 'react';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { useReturnedRow } from '../../../foundation/controls/returnedRow';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translator } from '../../../foundation/text/translator';
import { LoadFailure } from '../../../recorder/LoadFailure';
import type { CloudList, RecordingEngagement, UploadEntry } from '../../../recorder/recorderSlice';
import { type LocalCapture, recordingIdOf } from '../localCaptures';
import { CloudCard } from './CloudCard';
import { DroppedCard } from './DroppedCard';
import type { CloudActions, GridRights } from './GridActions';
import styles from './grids.module.css';
import { useFocusNextCard } from './useFocusNextCard';

interface CloudGridProps extends Pick<GridRights, 'sendToChatAllowed' | 'handoffs'> {
  cloud: CloudList;
  dropped: readonly LocalCapture[];
  history: readonly LocalCapture[];
  uploads: Readonly<Record<string, UploadEntry>>;
  engagement: Readonly<Record<number, RecordingEngagement>>;
  actions: CloudActions;
  onLoad: (options?: { append?: boolean }) => void;
}

/** Maps recording IDs to captures on this device. If a recording has several, the first one counts. */
function twinsOf(
  history: readonly LocalCapture[],
  uploads: Readonly<Record<string, UploadEntry>>,
): Map<number | undefined, LocalCapture> {
  // A Map keeps the last value for a repeated key, so the reversal lets the first capture win. If
  // A and B both belong to recording 7, the pairs arrive as B, A, and 7 ends up with A. Captures
  // without a recording share the key undefined, which no card looks up.
  return new Map(history.map((capture) => [recordingIdOf(capture, uploads), capture] as const).reverse());
}

function EmptyCloud({ filter }: Pick<CloudList, 'filter'>) {
  // The scope chooses the icon, but a search text overrides the message: a search in the recycle
  // bin without results says that nothing matches, not that the bin is empty.
  const isBin = filter.scope === 'deleted';
  const text = isBin ? 'recorder_recycle_bin_empty' : 'recorder_cloud_empty';
  return (
    <ListPlaceholder
      state="empty"
      icon={isBin ? Trash2 : Cloud}
      text={translator.__(filter.query.trim() ? 'recorder_cloud_no_match' : text)}
    />
  );
}

/** The recordings in the company's library. Dropped files that are being uploaded come first. */
export function CloudGrid(props: CloudGridProps) {
  const { cloud, dropped, history, uploads, engagement, actions, onLoad, sendToChatAllowed, handoffs } = props;
  const { phase, cursor, filter } = cloud;
  // Repeated recordings would also produce repeated React keys. Loaded IDs 5, 6, 6, 7 become 5, 6,
  // 7: the Map keeps the first position and the later data.
  const items = useMemo(() => {
    // A dropped file already has a card, so its recording in the library is left out. The user might otherwise delete
    // the recording as a duplicate.
    const onTheirWay = new Set(dropped.map(({ id }) => uploads[id]?.recordingId));
    // A dropped file without a recording ID adds undefined to the set, which matches no recording
    // and so hides nothing.
    const shown = cloud.items.filter(({ id }) => !onTheirWay.has(id));
    // If a recording is added between the requests for two pages, both pages can contain the same recording.
    return [...new Map(shown.map((item) => [item.id, item])).values()];
  }, [cloud.items, dropped, uploads]);
  // Built once for the whole grid, so that a card finds its file without searching the history.
  const twins = useMemo(() => twinsOf(history, uploads), [history, uploads]);
  const isEmpty = !items.length && !dropped.length;
  const noteCard = useFocusNextCard();
  const grid = useRef<HTMLUListElement>(null);
  useReturnedRow('recording', (id) => {
    // Dropped files fill the first places in the list, so the position is shifted by their number.
    // With 2 dropped files, the recording at index 3 is child 5. An unknown ID gives -1 and thus
    // position 1, which the next check rejects because that card belongs to a dropped file.
    const at = dropped.length + items.findIndex((item) => item.id === Number(id));
    if (at >= dropped.length) grid.current?.children[at]?.querySelector('button')?.focus();
  });
  // Cards that are already loaded stay visible during a load and after an error; the large spinner
  // is for a list without recordings. The empty message waits for the "loaded" phase, so it
  // doesn't flash up before the first answer. A null cursor hides the button for more recordings.
  return (
    <>
      {filter.scope === 'deleted' && <p className={styles.hint}>{translator.__('recorder_recycle_bin_hint')}</p>}
      {phase === 'error' && <LoadFailure text="recorder_cloud_error" onRetry={() => onLoad()} />}
      {phase === 'loading' && !items.length && (
        <p role="status" className={styles.loading}>
          <Spinner /> {translator.__('recorder_cloud_loading')}
        </p>
      )}
      {phase === 'loaded' && isEmpty && <EmptyCloud filter={filter} />}
      {!isEmpty && (
        <ul ref={grid} className={styles.grid} data-moving-rows onFocus={noteCard}>
          {dropped.map((capture) => (
            <DroppedCard key={capture.id} capture={capture} upload={uploads[capture.id]} actions={actions} />
          ))}
          {items.map((recording) => (
            <CloudCard
              key={recording.id}
              recording={recording}
              engagement={engagement[recording.id]}
              twin={twins.get(recording.id)}
              showsOwner={filter.scope !== 'mine'}
              sendToChatAllowed={sendToChatAllowed}
              handoffs={handoffs}
              actions={actions}
            />
          ))}
        </ul>
      )}
      {cursor !== null && (
        <div className={styles.more}>
          <Button variant="default" loading={phase === 'loading'} onClick={() => onLoad({ append: true })}>
            {translator.__('recorder_cloud_more')}
          </Button>
        </div>
      )}
    </>
  );
}
