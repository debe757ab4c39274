/*
 * Shows the summary, chapters, transcript, viewers and comments of a recording as tabs, leaving
 * out those that the recording doesn't have. Comments are there for each recording, so they serve
 * as the fallback tab, and if nothing else is available they are shown without tabs. The data
 * comes in through the props, and the list of viewers is requested only when the user chooses its
 * tab. Clicks on a position are passed on through onSeek.
 */
import { Badge, Tabs } from '@mantine/core';
import { type ReactNode, useState } from 'react';
import { MarkdownBody } from '../../conversation/body/markdown/MarkdownBody';
import { useOpenUrl } from '../../conversation/links/useOpenUrl';
import { currentDomain } from '../../foundation/addresses';
import { translator } from '../../foundation/text/translator';
import type { Recording, RecordingTranscript, RecordingViewers } from '../service/recorderRecords';
import type { DialogData } from '../useDialogData';
import { ChaptersPane } from './ChaptersPane';
import { CommentsPane } from './CommentsPane';
import type { Playback } from './Playback';
import { TranscriptPane } from './TranscriptPane';
import type { Comments } from './useComments';
import { ViewersPane } from './ViewersPane';
import styles from './viewer.module.css';

interface ViewerPanesProps {
  recording: Recording;
  transcript: DialogData<RecordingTranscript>;
  viewers: DialogData<RecordingViewers>;
  comments: Comments;
  playback: Playback;
  /**
   * This and the callback below are not used here. They reach CommentsPane with the other props.
   */
  isAnchored: boolean;
  onAnchored: (isAnchored: boolean) => void;
  /**
   * Called when the user clicks a chapter, a sentence of the transcript or the position of a comment. Undefined while
   * the recording can't be played.
   */
  onSeek?: (seconds: number) => void;
}

export function ViewerPanes(props: ViewerPanesProps) {
  const { recording, transcript, viewers, comments, playback, onSeek } = props;
  const openUrl = useOpenUrl();
  const { summary_markdown: summary, chapters, has_transcript: hasTranscript } = recording;
  // Counts the entries of the list itself. Replies nested in a comment are not added, so two
  // comments with three replies give 2.
  const count = comments.comments.length;
  // Serves as the label of the tab and, if there are no tabs, as the heading of the section.
  const heading = (
    <>
      {translator.__('recorder_comments')}
      {count > 0 && (
        <Badge size="sm" variant="light" ml={6} my={-2}>
          {count}
        </Badge>
      )}
    </>
  );
  const talk = <CommentsPane {...props} />;

  // The order here is the order of the tabs. The last element is a function, so the content of a
  // tab is created only when its panel needs it.
  const panes: [id: string, isThere: boolean, label: ReactNode, pane: () => ReactNode][] = [
    [
      'summary',
      Boolean(summary),
      translator.__('recorder_tab_summary'),
      () => <MarkdownBody text={summary ?? ''} domain={currentDomain()} openUrl={openUrl} />,
    ],
    [
      'chapters',
      Boolean(chapters?.length),
      translator.__('recorder_tab_chapters'),
      () => <ChaptersPane recording={recording} playback={playback} onSeek={onSeek} />,
    ],
    [
      'transcript',
      hasTranscript === true,
      translator.__('recorder_tab_transcript'),
      () => <TranscriptPane transcript={transcript} playback={playback} onSeek={onSeek} />,
    ],
    [
      'viewers',
      recording.can_edit !== false,
      translator.__('recorder_tab_viewers'),
      () => <ViewersPane viewers={viewers} />,
    ],
    ['comments', true, heading, () => talk],
  ];
  const shown = panes.filter(([, isThere]) => isThere);
  // Evaluated only on the first render. Viewers are skipped, because their data is loaded in
  // choose and not on opening. A recording with only viewers and comments therefore opens on
  // comments, although viewers come first in the list.
  const [tab, setTab] = useState(() => shown.find(([id]) => id !== 'viewers')?.[0] ?? 'comments');
  // The chosen tab can vanish when the recording changes, for example if its summary is gone.
  // Comments are shown then, but the choice is kept, so the tab is selected again if it comes
  // back.
  const current = shown.some(([id]) => id === tab) ? tab : 'comments';

  // The one remaining entry must be comments, since only that entry is there unconditionally. This
  // return has to stay below the hooks, which must run on every render.
  if (shown.length === 1) {
    return (
      <section className={styles.panes}>
        <h3 className={styles.single}>{heading}</h3>
        <div className={styles.pane}>{talk}</div>
      </section>
    );
  }
  const choose = (id: string | null) => {
    if (!id) return;
    setTab(id);
    // Loads the viewers on the first visit to the tab. A finished or running request is not
    // repeated, but after a failed first load, choosing the tab again tries once more.
    if (id === 'viewers' && !viewers.result && !viewers.isLoading) void viewers.start();
  };
  return (
    <Tabs className={styles.panes} value={current} keepMounted={false} onChange={choose}>
      <Tabs.List className={styles.tabs}>
        {shown.map(([id, , label]) => (
          <Tabs.Tab key={id} value={id}>
            {label}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      {shown.map(([id, , , pane]) => (
        // The Comments tab stays mounted. Otherwise, a comment that is being posted would appear in the text box again
        // when the user returns to the tab.
        <Tabs.Panel key={id} value={id} className={styles.pane} keepMounted={id === 'comments'}>
          {(id === current || id === 'comments') && pane()}
        </Tabs.Panel>
      ))}
    </Tabs>
  );
}
