/*
 * Renders the recorder's preferences as a controlled form: the values on screen come from `draft`,
 * and each edit leaves through `onChange` as an object with just the field that was touched. The
 * parent merges the edits, decides whether there is anything to save and carries out the save. The
 * form's own state is one reference to the last switch, which it needs for the keyboard focus
 * after a save.
 */
import { Button, Switch } from '@mantine/core';
import { useRef } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import { translator } from '../../foundation/text/translator';
import styles from '../../preferences/preferences.module.css';
import { PreferenceSection } from '../../preferences/tabs/PreferenceSection';
import { VisibilityChoice } from '../library/VisibilityChoice';
import { recorderVisibilityLabelKeys } from '../recorderLabels';
import { recorderText } from '../recorderText';
import type { RecordingVisibility } from '../service/recorderRecords';

export interface PreferenceDraft {
  visibility: RecordingVisibility;
  transcribe: boolean;
  notifyFirstView: boolean;
}

interface RecorderPreferencesTabProps {
  isAvailable: boolean;
  draft: PreferenceDraft;
  isDirty: boolean;
  isSaving: boolean;
  publicLinksAllowed: boolean;
  /** True when the company decides who can see new recordings. */
  isEnforced: boolean;
  /**
   * Can differ from `draft.visibility` while `isEnforced` is true. With null, the sentence that
   * names the user's own choice is left out.
   */
  ownVisibility: RecordingVisibility | null;
  onChange: (change: Partial<PreferenceDraft>) => void;
  onSave: () => void;
}

export function RecorderPreferencesTab(props: RecorderPreferencesTabProps) {
  const { isAvailable, draft, isDirty, isSaving, isEnforced, ownVisibility, onChange, onSave } = props;
  // Must be attached to a control that is enabled again once `isSaving` is false, because a
  // disabled input can't take the focus.
  const lastChoice = useRef<HTMLInputElement>(null);
  // While the preferences are being saved, the Save button is disabled and loses the keyboard focus. Afterwards, the
  // last option above the button gets the focus.
  useRestoreFocus(isSaving, () => lastChoice.current);
  // Has to stay below the hooks: React needs the same hooks in the same order on every render,
  // whether or not the recorder is available.
  if (!isAvailable) return <p className={styles.muted}>{translator.__('recorder_preferences_unavailable')}</p>;
  // Without an own visibility this is null, and the `&&` in the markup then renders nothing.
  const choice = ownVisibility && translator.__(recorderVisibilityLabelKeys[ownVisibility]);
  return (
    <PreferenceSection title="recorder_preferences_heading">
      <VisibilityChoice
        label="recorder_preferences_visibility"
        value={draft.visibility}
        withPublic={props.publicLinksAllowed}
        disabled={isEnforced || isSaving}
        onChange={(visibility) => onChange({ visibility })}
      />
      {isEnforced && (
        <p className={styles.muted}>
          {translator.__('recorder_preferences_visibility_enforced')}{' '}
          {choice && recorderText('recorder_preferences_visibility_dormant', { choice })}
        </p>
      )}
      <Switch
        label={translator.__('recorder_preferences_transcribe')}
        description={translator.__('recorder_preferences_transcribe_hint')}
        disabled={isSaving}
        checked={draft.transcribe}
        onChange={({ currentTarget }) => onChange({ transcribe: currentTarget.checked })}
      />
      <Switch
        ref={lastChoice}
        label={translator.__('recorder_preferences_first_view')}
        description={translator.__('recorder_preferences_first_view_hint')}
        disabled={isSaving}
        checked={draft.notifyFirstView}
        onChange={({ currentTarget }) => onChange({ notifyFirstView: currentTarget.checked })}
      />
      <Button disabled={!isDirty} loading={isSaving} onClick={onSave}>
        {translator.__('save_word')}
      </Button>
    </PreferenceSection>
  );
}
