/*
 * Connects the preferences form to the store. The saved values come from selectors with fallbacks,
 * the user's edits lie over them as a partial object in local state, and the merged draft goes to
 * the form. Saving compares the draft with the saved values field by field and dispatches just the
 * differences.
 */
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { updateRecorderPreferencesAsync } from '../cloud/updateRecorderPreferencesAsync';
import {
  selectRecorderCapabilities,
  selectRecorderDefaultVisibility,
  selectRecorderEnabled,
  selectRecorderPreferences,
} from '../recorderSelectors';
import { type PreferenceDraft, RecorderPreferencesTab } from './RecorderPreferencesTab';

/**
 * Keeps the changes that the user hasn't saved yet. Discards them if the saved preferences change, for example on
 * another device.
 */
export function RecorderPreferencesTabContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const isAvailable = useSelector(selectRecorderEnabled);
  const preferences = useSelector(selectRecorderPreferences);
  const visibility = useSelector(selectRecorderDefaultVisibility) ?? 'private';
  const publicLinksAllowed = useSelector(selectRecorderCapabilities)?.publicLinks === true;
  const saved: PreferenceDraft = {
    visibility,
    transcribe: preferences?.defaultTranscribe ?? true,
    notifyFirstView: preferences?.notifyFirstView ?? false,
  };
  // Serves as a fingerprint of the saved values. Each edit is stored with the fingerprint it was
  // based on.
  const savedMark = JSON.stringify(saved);
  const [change, setChange] = useState<{ since: string; values: Partial<PreferenceDraft> }>({
    since: savedMark,
    values: {},
  });
  const [isSaving, setSaving] = useState(false);
  // Once the fingerprint differs, the old edits are ignored in the same render, without an effect
  // that resets the state.
  const values = change.since === savedMark ? change.values : {};
  // Spreading `saved` first keeps its key order, so the draft's JSON can be compared with
  // `savedMark`. Turning a switch off and on again therefore makes the form clean again.
  const draft = { ...saved, ...values };
  const isEnforced = preferences?.visibilityEnforced ?? false;

  // Uses the `draft` and `saved` of the render in which the button was clicked.
  const onSave = async () => {
    setSaving(true);
    // Sends only the preferences that the user has changed here. Sending all of them would overwrite changes from
    // another device.
    const changed = <Name extends keyof PreferenceDraft>(name: Name) =>
      draft[name] === saved[name] ? undefined : draft[name];
    await dispatch(
      updateRecorderPreferencesAsync({
        defaultTranscribe: changed('transcribe'),
        notifyFirstView: changed('notifyFirstView'),
        defaultVisibility: isEnforced ? undefined : changed('visibility'),
      }),
    );
    setSaving(false);
  };
  return (
    <RecorderPreferencesTab
      isAvailable={isAvailable}
      draft={draft}
      isSaving={isSaving}
      publicLinksAllowed={publicLinksAllowed}
      isEnforced={isEnforced}
      isDirty={JSON.stringify(draft) !== savedMark}
      ownVisibility={preferences?.ownDefaultVisibility ?? null}
      onChange={(more) => setChange({ since: savedMark, values: { ...values, ...more } })}
      onSave={() => void onSave()}
    />
  );
}
