/*
 * Draws the notepad's preferences from its props and reports changes through callbacks, without
 * saving anything itself. `NotepadPreferencesForm` decides whether and in which frame to show
 * them, and `Fields` picks the settings that apply. Only the retention field holds state, because
 * its text can be unfinished or out of range while the user types. The other fields show the value
 * in the props until the parent passes a new one.
 */
import { Select, Switch, TextInput } from '@mantine/core';
import { type ReactNode, useState } from 'react';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import preferences from '../../preferences/preferences.module.css';
import { PreferenceSection } from '../../preferences/tabs/PreferenceSection';
import { type PromptCorner, promptCorners } from './meetingPromptCorner';
import styles from './NotepadPreferencesForm.module.css';

/** A setting with several options. If `value` is empty, the default of the company or the server applies. */
export interface PreferenceChoice {
  value: string;
  /**
   * These labels are shown as they are, so they must be translated already. In contrast, `label`,
   * `hint` and `none` of a `Choice` are translation keys.
   */
  options: ReadonlyArray<{ value: string; label: string }>;
}

const autoCaptureModes = ['off', 'prompt', 'auto'] as const;
type AutoCaptureMode = (typeof autoCaptureModes)[number];

interface NotepadPreferencesFormProps {
  loaded: boolean;
  captureAllowedByTenant: boolean;
  meetingDetectionEnabled: boolean;
  autoCapture: AutoCaptureMode;
  toastCorner: PromptCorner;
  /**
   * Null leaves the field empty.
   */
  retainAudioDays: number | null;
  maxRetainAudioDays: number;
  language: PreferenceChoice | null;
  defaultTemplate: PreferenceChoice | null;
  /** Null when the company doesn't offer this setting. */
  actionItemsToTasks: boolean | null;
  onToggleDetection: (isOn: boolean) => void;
  onChangeAutoCapture: (mode: AutoCaptureMode) => void;
  onChangeToastCorner: (corner: PromptCorner) => void;
  onCommitRetainDays: (days: number) => void;
  onChangeLanguage: (code: string) => void;
  onChangeDefaultTemplate: (id: string) => void;
  onToggleActionItemsToTasks: (isOn: boolean) => void;
  showHeading?: boolean;
  explainWhenUnavailable?: boolean;
}

interface ChoiceProps extends PreferenceChoice {
  label: string;
  hint?: string;
  /** Label of the option with the empty value, which selects the default. */
  none?: string;
  disabled?: boolean;
  onChange: (value: string) => void;
}

/**
 * Puts the option with the empty value first if `none` is set. The user can't clear the field by
 * choosing the selected option again, and a null from the component is passed on as the empty
 * value, so `onChange` always gets a string.
 */
function Choice({ label, hint, none, value, options, disabled, onChange }: ChoiceProps) {
  return (
    <Select
      className={styles.field}
      label={translator.__(label)}
      description={hint && translator.__(hint)}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      allowDeselect={false}
      disabled={disabled}
      data={[...(none ? [{ value: '', label: translator.__(none) }] : []), ...options]}
      value={value}
      onChange={(chosen) => onChange(chosen ?? '')}
    />
  );
}

type RetentionProps = Pick<
  NotepadPreferencesFormProps,
  'retainAudioDays' | 'maxRetainAudioDays' | 'onCommitRetainDays'
>;

/**
 * Field for the number of days for which recordings are kept. A valid number is saved when the user presses Enter, or
 * when the field loses the keyboard focus.
 */
function Retention({ retainAudioDays: days, maxRetainAudioDays: max, onCommitRetainDays }: RetentionProps) {
  const stored = String(days ?? '');
  const [text, setText] = useState(stored);
  // The stored value on which `text` was last based. A difference from `stored` shows that the
  // props have brought another number, such as one just saved.
  const [known, setKnown] = useState(stored);
  const [isWrong, setWrong] = useState(false);
  // The new number replaces the text even if the user is typing. `known` has to be updated as
  // well, or the condition would stay true and React would stop with an error about too many
  // renders.
  if (known !== stored) {
    setKnown(stored);
    setText(stored);
  }
  function commit(): void {
    const wanted = Number.parseInt(text, 10);
    // Text that doesn't start with a number becomes NaN, which fails both comparisons. With a
    // limit of 30 and 14 stored, '45' shows the error and puts back '14', while '7' is reported to
    // the parent.
    const isRight = wanted >= 1 && wanted <= max;
    setWrong(!isRight);
    // A number equal to the stored one isn't reported, so leaving the field after Enter doesn't
    // save it again once the props contain it.
    if (!isRight) setText(stored);
    else if (wanted !== days) onCommitRetainDays(wanted);
  }
  return (
    <TextInput
      className={styles.field}
      type="number"
      min={1}
      max={max}
      label={translator.__('ai_notepad_prefs_retention_label')}
      description={
        <>
          {translator.__('ai_notepad_prefs_retention_hint_applies')}{' '}
          {translateFormat('ai_notepad_prefs_retention_ceiling_hint', { max })}
        </>
      }
      inputWrapperOrder={['label', 'input', 'error', 'description']}
      error={isWrong && translateFormat('ai_notepad_prefs_retention_invalid', { max })}
      value={text}
      onChange={({ currentTarget }) => {
        setText(currentTarget.value);
        // The error stays next to the restored number until the user types again.
        setWrong(false);
      }}
      onBlur={commit}
      onKeyDown={({ key }) => key === 'Enter' && commit()}
    />
  );
}

/**
 * Builds the translation key from the value: 'auto' with the key 'ai_notepad_prefs_auto_capture'
 * gives 'ai_notepad_prefs_auto_capture_auto'. Only the first hyphen becomes an underscore, so a
 * value with two would keep the second in its key.
 */
const optionsOf = (values: readonly string[], key: string) =>
  values.map((value) => ({ value, label: translator.__(`${key}_${value.replace('-', '_')}`) }));

/** Settings for detecting calls on this computer. */
function Detection(props: NotepadPreferencesFormProps) {
  const { captureAllowedByTenant: canCapture, meetingDetectionEnabled, autoCapture } = props;
  // The mode needs both permission and detection, and the corner also needs a mode other than
  // 'off'. With detection on and the mode 'off', for example, the user can change the mode but not
  // the corner.
  const isDetecting = canCapture && meetingDetectionEnabled;
  return (
    <>
      {!canCapture && <p className={preferences.muted}>{translator.__('ai_notepad_prefs_capture_disabled_admin')}</p>}
      <Switch
        label={translator.__('ai_notepad_prefs_detection_label')}
        description={translator.__('ai_notepad_prefs_detection_hint')}
        disabled={!canCapture}
        checked={meetingDetectionEnabled}
        onChange={({ currentTarget }) => props.onToggleDetection(currentTarget.checked)}
      />
      <Choice
        label="ai_notepad_prefs_auto_capture_label"
        disabled={!isDetecting}
        value={autoCapture}
        options={optionsOf(autoCaptureModes, 'ai_notepad_prefs_auto_capture')}
        onChange={(mode) => props.onChangeAutoCapture(mode as AutoCaptureMode)}
      />
      <Choice
        label="ai_notepad_prefs_toast_corner_label"
        hint="ai_notepad_prefs_toast_corner_hint"
        disabled={!isDetecting || autoCapture === 'off'}
        value={props.toastCorner}
        options={optionsOf(promptCorners, 'ai_notepad_prefs_toast_corner')}
        onChange={(corner) => props.onChangeToastCorner(corner as PromptCorner)}
      />
    </>
  );
}

function Fields(props: NotepadPreferencesFormProps) {
  // Null hides a setting. `actionItemsToTasks` is compared with null explicitly because false must
  // still show the switch, turned off.
  const { language, defaultTemplate } = props;
  return (
    <>
      {isDesktopBuild && <Detection {...props} />}
      <Retention {...props} />
      {language && (
        <Choice
          label="ai_notepad_prefs_language_label"
          hint="ai_notepad_prefs_language_hint"
          none="ai_notepad_prefs_language_org_default"
          {...language}
          onChange={props.onChangeLanguage}
        />
      )}
      {defaultTemplate && (
        <Choice
          label="ai_notepad_prefs_default_template_label"
          hint="ai_notepad_prefs_default_template_hint"
          none="ai_notepad_reshape_auto"
          {...defaultTemplate}
          onChange={props.onChangeDefaultTemplate}
        />
      )}
      {props.actionItemsToTasks !== null && (
        <Switch
          label={translator.__('ai_notepad_prefs_action_items_to_tasks_label')}
          description={translator.__('ai_notepad_prefs_action_items_to_tasks_hint')}
          checked={props.actionItemsToTasks}
          onChange={({ currentTarget }) => props.onToggleActionItemsToTasks(currentTarget.checked)}
        />
      )}
    </>
  );
}

export function NotepadPreferencesForm(props: NotepadPreferencesFormProps): ReactNode {
  const { loaded, showHeading = true, explainWhenUnavailable = false } = props;
  // `Fields` is mounted only after loading, so `Retention` starts with the loaded number instead
  // of an empty text.
  if (!loaded)
    return explainWhenUnavailable ? <p role="status">{translator.__('ai_notepad_settings_unavailable')}</p> : null;
  if (!showHeading)
    return (
      <div className={preferences.content}>
        <Fields {...props} />
      </div>
    );
  return (
    <PreferenceSection title="ai_notepad_prefs_section_heading">
      <Fields {...props} />
    </PreferenceSection>
  );
}
