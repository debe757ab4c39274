import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { registerMenuCommandHandler } from '../../navigation/menuCommands';
import type { RecorderNavView } from '../../recorder/library/RecorderNav';
import type { ClipsPanelProps } from './ClipsPanelProps';
import { sameClipsView } from './sameClipsView';

const allRecordings: RecorderNavView = { kind: 'cloud', scope: 'all' };
const thisDevice: RecorderNavView = { kind: 'local' };

/** Which part of the captures is shown. */
export function useClipsView({ recorderEnabled, cloud, onLoadCloud, onSetFilter }: ClipsPanelProps) {
  const [chosen, setChosen] = useState<RecorderNavView>(recorderEnabled ? allRecordings : thisDevice);
  const view = recorderEnabled ? chosen : thisDevice;

  const select = (next: RecorderNavView) => {
    if (sameClipsView(next, view)) return;
    setChosen(next);
    if (next.kind === 'cloud' && next.scope !== cloud.filter.scope) onSetFilter({ scope: next.scope });
  };
  const scope = view.kind === 'cloud' ? view.scope : null;

  const wasEnabled = useRef(recorderEnabled);
  useEffect(() => {
    if (recorderEnabled && !wasEnabled.current) setChosen(allRecordings);
    wasEnabled.current = recorderEnabled;
  }, [recorderEnabled]);

  const load = useEffectEvent(() => onLoadCloud());
  const isUnread = recorderEnabled && cloud.phase === 'idle';
  useEffect(() => {
    if (isUnread) load();
  }, [isUnread]);

  const showRecordings = useEffectEvent(() => {
    if (recorderEnabled && (scope === null || scope === 'deleted')) select(allRecordings);
  });
  useEffect(() => registerMenuCommandHandler('recorder.recordings', () => showRecordings()), []);

  return {
    view,
    select,
    /** Where an upload shows up. */
    showUploads: () => {
      if (scope !== 'all' && scope !== 'mine') select(allRecordings);
    },
  };
}
