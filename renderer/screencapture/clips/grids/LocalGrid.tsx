/*
 * Shows the captures on this device, grouped under day headings and drawn in parts. The captures
 * are cut to the drawn count, grouped by day and rendered as one list per day, and a marker at the
 * end asks for the next part. When there are no captures to show, EmptyGrid picks a loading, error
 * or empty message from the counts, the query and the state of the uploaded check.
 */
import { Clapperboard } from 'lucide-react';
import { useMemo, useState } from 'react';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { MoreRows } from '../../../foundation/controls/MoreRows';
import { translator } from '../../../foundation/text/translator';
import { LoadFailure } from '../../../recorder/LoadFailure';
import type { UploadEntry } from '../../../recorder/recorderSlice';
import type { LocalCapture } from '../localCaptures';
import type { UploadedCheck } from '../useUploadedCheck';
import { captureDateHeading } from './captureDateHeading';
import type { GridActions, GridRights } from './GridActions';
import styles from './grids.module.css';
import { LocalCard } from './LocalCard';
import { useFocusNextCard } from './useFocusNextCard';

/**
 * Number of captures added at a time. With 150 captures, the grid draws 60, then 120, then all;
 * the count is then 180, so no further part is requested.
 */
const PART = 60;

interface LocalGridProps extends Pick<GridRights, 'recorderEnabled' | 'uploadAllowed'> {
  captures: readonly LocalCapture[];
  /**
   * Number of captures that the list shows without a search or filter. `historyCount` also includes the uploaded ones.
   */
  localCount: number;
  historyCount: number;
  isHistoryLoaded: boolean;
  query: string;
  uploads: Readonly<Record<string, UploadEntry>>;
  uploadedCheck: UploadedCheck;
  actions: GridActions;
}

/**
 * Days come out in the order in which their first capture appears, because a Map keeps insertion
 * order. The captures aren't sorted here, so their order within a day is that of the input.
 */
function groupByDay(captures: readonly LocalCapture[]): [string, LocalCapture[]][] {
  const days = new Map<string, LocalCapture[]>();
  for (const capture of captures) {
    const day = captureDateHeading(capture.savedAt);
    days.set(day, [...(days.get(day) ?? []), capture]);
  }
  return [...days];
}

/**
 * The order of the checks matters: the counts mean nothing until the history has loaded, and the
 * uploaded check matters only if it could explain the empty list.
 */
function EmptyGrid(props: LocalGridProps) {
  const { query, recorderEnabled, localCount, historyCount, isHistoryLoaded, uploadedCheck } = props;
  if (!isHistoryLoaded) return <ListPlaceholder state="loading" />;
  // True when captures exist but none is left for this list. For example, a localCount of 0 with a
  // historyCount of 12 counts as all uploaded, but a localCount of 3 means that a search or filter
  // hides them.
  const isAllUploaded = !query.trim() && recorderEnabled && localCount === 0 && historyCount > 0;
  if (isAllUploaded && uploadedCheck.state === 'reading') return <ListPlaceholder state="loading" />;
  if (isAllUploaded && uploadedCheck.state === 'failed') {
    return <LoadFailure text="recorder_cloud_error" onRetry={uploadedCheck.again} />;
  }
  const otherwise = query.trim() ? 'recorder_cloud_no_match' : 'clips_empty_title';
  return (
    <ListPlaceholder
      state="empty"
      icon={Clapperboard}
      text={translator.__(isAllUploaded ? 'recorder_local_all_uploaded' : otherwise)}
      detail={!query && historyCount === 0 ? translator.__('clips_empty_hint') : null}
    />
  );
}

export function LocalGrid(props: LocalGridProps) {
  const { captures, uploads, actions, recorderEnabled, uploadAllowed } = props;
  // There can be thousands of captures, so more are drawn only as the user scrolls down.
  const [drawn, setDrawn] = useState(PART);
  // Cutting before grouping can split a day. Its section then grows when the next part is drawn.
  const days = useMemo(() => groupByDay(captures.slice(0, drawn)), [captures, drawn]);
  const noteCard = useFocusNextCard();
  if (!captures.length) return <EmptyGrid {...props} />;
  return (
    <>
      {days.map(([day, ofDay]) => (
        <section key={day} className={styles.day}>
          <h3>{day}</h3>
          <ul className={styles.grid} data-moving-rows onFocus={noteCard}>
            {ofDay.map((capture) => (
              <LocalCard
                key={capture.id}
                capture={capture}
                upload={uploads[capture.id]}
                recorderEnabled={recorderEnabled}
                uploadAllowed={uploadAllowed}
                actions={actions}
              />
            ))}
          </ul>
        </section>
      ))}
      {drawn < captures.length && <MoreRows key={drawn} onNear={() => setDrawn(drawn + PART)} />}
    </>
  );
}
