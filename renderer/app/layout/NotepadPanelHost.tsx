/*
 * Draws the lazily loaded notepad panel and clears its navigation flag when the feature is
 * switched off.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectFeatureEnabled } from '../../aiNotepad/selectors/captureSelectors';
import type { AppDispatch } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { lazyView } from '../lazyView';

const NotepadPanel = lazyView(async () => (await import('../../aiNotepad/panel/NotepadPanel')).NotepadPanel);

export function NotepadPanelHost() {
  const dispatch = useDispatch<AppDispatch>();
  // If an administrator switches the notepad off while it is open, its panel is closed.
  const isOff = useSelector(selectFeatureEnabled) === false;
  // Runs as an effect, because a component must not dispatch while it renders. An undecided value
  // doesn't close the panel; only `false` does.
  useEffect(() => {
    if (isOff) dispatch(navigationSliceActions.toggleNotepadPanel(false));
  }, [dispatch, isOff]);
  return <NotepadPanel />;
}
