import { useCallback, useEffect, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { normalizeAccelerator } from '../../../common/accelerators';
import { defaultShortcutBindings, type ShortcutBindings, shortcutsById } from '../../../common/shortcutDefinitions';
import { findShortcutConflict } from '../../../common/shortcutRules';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { selectShortcutFeatureGates } from '../../screencapture/requests/clipsSlice';
import { getLocalPref } from '../localPref';
import { resolveShortcutBindings, saveShortcutOverrides } from '../shortcutOverrides';
import { applyShortcuts, releaseShortcuts } from './applyShortcuts';
import { GlobalShortcutsSection } from './GlobalShortcutsSection';

export function ShortcutsTab() {
  const dispatch = useDispatch<AppDispatch>();
  const tenantGates = useSelector(selectShortcutFeatureGates, shallowEqual);
  // `apply` doesn't set `bindings`. It updates the store, from which they are then read.
  const stored = useSelector(({ clips }: RootState) => clips.shortcuts);
  const registration = useSelector(({ clips }: RootState) => clips.registration);
  const [bindings, setBindings] = useState(() => resolveShortcutBindings(getLocalPref()));
  useEffect(() => setBindings(stored), [stored]);
  useEffect(() => {
    void dispatch(applyShortcuts());
  }, [dispatch]);

  const apply = useCallback(
    (next: ShortcutBindings, clearedId?: string) => {
      saveShortcutOverrides(next, clearedId);
      void dispatch(applyShortcuts());
    },
    [dispatch],
  );
  return (
    <GlobalShortcutsSection
      shortcuts={bindings}
      registration={registration}
      tenantGates={tenantGates}
      validate={(id, accelerator) => {
        const other = shortcutsById[findShortcutConflict(bindings, id, accelerator) ?? ''];
        // Shortcuts that aren't registered have no effect, so their keys are free.
        if (!other?.registered) return null;
        return fillTemplate('shortcut_error_duplicate', { action: translator.__(other.labelKey) });
      }}
      onChange={(id, accelerator) => {
        const keys = normalizeAccelerator(accelerator);
        apply({ ...bindings, [id]: keys }, keys ? undefined : id);
      }}
      onReset={(id) => apply({ ...bindings, [id]: defaultShortcutBindings()[id] ?? '' })}
      onResetAll={() => apply(defaultShortcutBindings())}
      onListening={(on) => (on ? releaseShortcuts() : void dispatch(applyShortcuts()))}
    />
  );
}
