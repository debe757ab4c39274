import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { registerMenuCommandHandler } from '../../navigation/menuCommands';
import { PAGE_SIZE } from '../../recorder/cloud/loadCloudRecordingsAsync';
import type { RecorderNavView } from '../../recorder/library/RecorderNav';
import type { ClipsPanelProps } from './ClipsPanelProps';
import { sameClipsView } from './sameClipsView';

const allRecordings: RecorderNavView = { kind: 'cloud', scope: 'all' };
const thisDevice: RecorderNavView = { kind: 'local' };

export function useClipsView({ recorderEnabled, parked, cloud, onLoadCloud, onSetFilter }: ClipsPanelProps) {
  /**
   * The library's list that was loaded last. The store keeps it when the panel closes, so that the panel opens with it
   * again.
   */
  const readList: RecorderNavView = { kind: 'cloud', scope: cloud.filter.scope };
  const [chosen, setChosen] = useState<RecorderNavView>(() => (recorderEnabled ? readList : thisDevice));
  const view = recorderEnabled ? chosen : thisDevice;

  const selectClipsView = (next: RecorderNavView) => {
    if (sameClipsView(next, view)) return;
    setChosen(next);
    if (next.kind === 'cloud' && next.scope !== cloud.filter.scope) onSetFilter({ scope: next.scope });
  };
  const scope = view.kind === 'cloud' ? view.scope : null;

  const wasEnabled = useRef(recorderEnabled);
  const showReadList = useEffectEvent(() => setChosen(readList));
  useEffect(() => {
    if (recorderEnabled && !wasEnabled.current) showReadList();
    wasEnabled.current = recorderEnabled;
  }, [recorderEnabled]);

  const load = useEffectEvent(() => onLoadCloud());
  const isUnread = recorderEnabled && cloud.phase === 'idle';
  useEffect(() => {
    if (isUnread) load();
  }, [isUnread]);

  // No event reports that other users have added or deleted recordings, so the list reloads when the panel opens.
  const isNew = useRef(true);
  const readAgain = useEffectEvent(() => {
    // A long list isn't reloaded, because the user would lose their position in it.
    const isAtTop = isNew.current || cloud.items.length <= PAGE_SIZE;
    isNew.current = false;
    if (recorderEnabled && (cloud.phase === 'error' || (cloud.phase === 'loaded' && isAtTop))) onLoadCloud();
  });
  useEffect(() => {
    if (!parked) readAgain();
  }, [parked]);

  const showRecordings = useEffectEvent(() => {
    if (recorderEnabled && (scope === null || scope === 'deleted')) selectClipsView(allRecordings);
  });
  useEffect(() => registerMenuCommandHandler('recorder.recordings', () => showRecordings()), []);

  return {
    view,
    selectClipsView,
    /** Selects a list that shows running uploads, if the current list doesn't. */
    showUploads: () => {
      if (scope !== 'all' && scope !== 'mine') selectClipsView(allRecordings);
    },
  };
}
