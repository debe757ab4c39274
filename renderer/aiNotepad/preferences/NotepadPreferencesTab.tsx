/*
 * Connects the preferences form to the store. `NotepadPreferencesTab` decides whether the user
 * gets the preferences at all, while `Preferences` loads the data, converts stored values for the
 * form and turns its callbacks into updates. Changes of detection, capture mode and language also
 * dispatch `followPreferences` after the update. Turning detection on leads through the consent
 * dialog if a notice is still owed.
 */
import { useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectIsLoggedIn } from '../../auth/authSelectors';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { loadNoteTemplates } from '../artifacts/loadNoteTemplates';
import { bootstrapAiNotepadAsync } from '../bootstrapAiNotepadAsync';
import { CaptureConsentDialog } from '../capture/CaptureConsentDialog';
import { pushAutoCaptureAsync } from '../meetingAssistant/session/pushAutoCaptureAsync';
import { followPreferences, startZozuriAsync, stopZozuriAsync } from '../meetingAssistant/session/startZozuriAsync';
import type { NotepadPreferences } from '../records/settingsRecords';
import {
  selectCaptureEnabled,
  selectConsentNoticeOwed,
  selectFeatureEnabled,
  selectNotepadConfig,
  selectNotepadPreferences,
  selectNoteTemplates,
} from '../selectors/captureSelectors';
import { isPromptCorner, readMeetingPromptCorner, saveMeetingPromptCorner } from './meetingPromptCorner';
import { NotepadPreferencesForm, type PreferenceChoice } from './NotepadPreferencesForm';
import { grantCaptureConsent, updatePreferenceAsync } from './preferenceThunks';
import { baseLanguageCode, languageDisplayName, transcriptionLanguageCodes } from './transcriptionLanguages';

interface NotepadPreferencesTabProps {
  showHeading?: boolean;
  explainWhenUnavailable?: boolean;
}

/**
 * Limit in days that applies when the preferences contain no limit.
 */
const DEFAULT_MOST_DAYS = 30;

/** Returns the languages that the user can select. The user's current language is added if the app doesn't list it. */
function languageChoice(preferred: unknown): PreferenceChoice {
  const { language: locale } = translator;
  const own = baseLanguageCode(preferred);
  // A language that isn't listed is added only if it looks like a code, with two or three
  // lower-case letters. The set keeps a listed language from appearing twice.
  const codes = new Set([...transcriptionLanguageCodes, ...(/^[a-z]{2,3}$/.test(own) ? [own] : [])]);
  const options = [...codes]
    .map((code) => ({ value: code, label: languageDisplayName(code, locale) }))
    .sort((one, other) => one.label.localeCompare(other.label, locale));
  // A language that is still not among the codes selects the default option.
  return { value: codes.has(own) ? own : '', options };
}

function Preferences(props: NotepadPreferencesTabProps) {
  const dispatch: AppDispatch = useDispatch();
  const config = useSelector(selectNotepadConfig);
  const preferences = useSelector(selectNotepadPreferences);
  const isConsentOwed = useSelector(selectConsentNoticeOwed);
  const canCapture = useSelector(selectCaptureEnabled);
  const templates = useSelector(selectNoteTemplates);
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  const [corner, setCorner] = useState(readMeetingPromptCorner);
  const [isAsked, setAsked] = useState(false);
  // The effect below depends on this boolean rather than on `config`, so it doesn't run again each
  // time a setting changes, but does if the settings become null.
  const isConfigured = config !== null;
  useEffect(() => {
    if (!isConfigured) void dispatch(bootstrapAiNotepadAsync());
  }, [dispatch, isConfigured]);
  useEffect(() => {
    void dispatch(loadNoteTemplates());
  }, [dispatch]);

  const preferredLanguage = preferences?.default_language;
  const language = useMemo(() => languageChoice(preferredLanguage), [preferredLanguage]);
  const options = templates.items.map(({ id, name }) => ({ value: String(id), label: name }));
  const templateId = String(preferences?.default_template_id ?? '');
  // A stored template that isn't among the options is shown as the automatic choice, without
  // changing the preference.
  const isKnown = options.some(({ value }) => value === templateId);

  const change = (patch: Partial<NotepadPreferences>) => dispatch(updatePreferenceAsync(sessionId, patch));
  // `followPreferences` waits until the promise of the update is fulfilled. If it were dispatched
  // at once, it could still find the old values.
  const changeDetection = (patch: Partial<NotepadPreferences>) =>
    void change(patch).then(() => dispatch(followPreferences()));
  const tellAssistant = () => void dispatch(pushAutoCaptureAsync());

  function toggleDetection(isOn: boolean): void {
    // Nothing is stored until the user accepts. The switch stays off meanwhile because its state
    // comes from the store, and dismissing the dialog only closes it.
    if (isOn && isConsentOwed) {
      setAsked(true);
      return;
    }
    changeDetection({ meeting_detection_enabled: isOn });
    void dispatch(isOn ? startZozuriAsync() : stopZozuriAsync());
  }
  function accept(): void {
    setAsked(false);
    // Storing the preference isn't enough on its own: the form shows detection as off for as long
    // as the notice is owed.
    void dispatch(grantCaptureConsent());
    changeDetection({ meeting_detection_enabled: true });
    void dispatch(startZozuriAsync());
  }

  return (
    <>
      <NotepadPreferencesForm
        {...props}
        loaded={preferences !== null}
        captureAllowedByTenant={canCapture}
        meetingDetectionEnabled={preferences?.meeting_detection_enabled === true && !isConsentOwed}
        autoCapture={preferences?.auto_capture ?? 'prompt'}
        toastCorner={corner}
        retainAudioDays={preferences?.retain_audio_days ?? null}
        maxRetainAudioDays={preferences?.policy?.max_retain_audio_days ?? DEFAULT_MOST_DAYS}
        language={language}
        defaultTemplate={
          templates.fetchedAt !== null && options.length ? { value: isKnown ? templateId : '', options } : null
        }
        actionItemsToTasks={preferences?.action_items_to_tasks ?? null}
        onToggleDetection={toggleDetection}
        onChangeAutoCapture={(mode) => {
          changeDetection({ auto_capture: mode });
          tellAssistant();
        }}
        onChangeToastCorner={(chosen) => {
          if (!isPromptCorner(chosen)) return;
          saveMeetingPromptCorner(chosen);
          // The form gets the corner from this state, so saving it alone wouldn't change the
          // selected option.
          setCorner(chosen);
          tellAssistant();
        }}
        onCommitRetainDays={(days) => void change({ retain_audio_days: days })}
        onChangeLanguage={(code) => changeDetection({ default_language: code || null })}
        onChangeDefaultTemplate={(id) => void change({ default_template_id: id || null })}
        onToggleActionItemsToTasks={(isOn) => void change({ action_items_to_tasks: isOn })}
      />
      <CaptureConsentDialog
        isOpen={isAsked}
        noticeText={preferences?.policy?.consent_notice_text ?? null}
        onAccept={accept}
        onDismiss={() => setAsked(false)}
      />
    </>
  );
}

export function NotepadPreferencesTab(props: NotepadPreferencesTabProps) {
  // Only an explicit false counts as off. A value that isn't known yet doesn't hide the
  // preferences.
  const isOff = useSelector(selectFeatureEnabled) === false;
  // The preferences can also be opened before the sign-in, when the notepad's settings can't be loaded.
  const isLoggedIn = useSelector(selectIsLoggedIn);
  // `Preferences` is a separate component, so its effects, which load settings and templates, run
  // only when all these conditions hold.
  return AppNav.Get().useAiNotepad && !isOff && isLoggedIn ? <Preferences {...props} /> : null;
}
