/*
 * Lets the user set up a recording: source, area, display, camera, microphone and resolution. The
 * choices are kept in one `form` object, and the helpers from `videoSettings` work out from it
 * what to show, whether recording can start and what to submit. Devices may appear or vanish while
 * the form is open, so the shown camera and microphone are worked out again on each render instead
 * of being written back to the form. `Field` draws each of the drop-down lists.
 */
import { Button, SegmentedControl, Select, Tooltip } from '@mantine/core';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { AreaSetting, CaptureDialogRequest, Resolution, VideoSettings } from '../common/captureRecords';
import { translator } from '../renderer/foundation/text/translator';
import styles from './CaptureDialog.module.css';
import { useMediaDevices } from './mediaDevices';
import {
  canStart,
  type Device,
  fixedAreas,
  initialForm,
  isDisplayChoiceNeeded,
  recordsScreen,
  settingsOf,
  shownCamera,
  shownMicrophone,
  storeArea,
  type VideoForm,
} from './videoSettings';

interface VideoSettingsFormProps {
  request: CaptureDialogRequest;
  onSubmit: (settings: VideoSettings) => void;
  onCancel: () => void;
}

interface Option {
  value: string;
  label: string;
}

/**
 * Takes a translation key, not a finished label. Labels that aren't translated, such as device
 * names, are put into options directly.
 */
const option = (value: string, key: string): Option => ({ value, label: translator.__(key) });
const noDevices = { cameras: [], microphones: [] };
/**
 * Leaves out 'source' because its label is translated. The `Record` type makes the compiler demand
 * a label here when another resolution is added.
 */
const resolutions: Record<Exclude<Resolution, 'source'>, string> = {
  '4k': '4K',
  '1080p': '1080 HD',
  '720p': '720 HD',
};

/** Leaves out duplicates and devices whose ID the system hides, because each option in the list needs its own ID. */
const toOptions = (devices: readonly Device[]): Option[] => {
  // A `Map` keeps the position of the first entry and the label of the last. The IDs '', 'a', 'b',
  // 'a' give two options, 'a' and 'b', and 'a' has the label of its second entry.
  const known = new Map(devices.filter(({ id }) => id).map(({ id, label }) => [id, label]));
  return [...known].map(([value, label]) => ({ value, label }));
};

export function VideoSettingsForm({ request, onSubmit, onCancel }: VideoSettingsFormProps) {
  // Reads the request only on mount. Later requests take effect because `CaptureDialog` gives the
  // form a new key for each request ID.
  const [form, setForm] = useState(() => initialForm(request));
  const [isWorking, setWorking] = useState(false);
  // Until there is a device list, the form works with empty lists, so the camera field is disabled
  // and the microphone field offers only "no audio".
  const devices = useMediaDevices() ?? noDevices;
  const { displays = [], displayFieldLabel, screensAvailable } = request;
  const next = useRef<HTMLButtonElement>(null);
  const mayStart = canStart(form, devices.cameras, screensAvailable);
  // Focuses the Next button, so that the user only has to press Enter if the settings are the same as last time.
  useEffect(() => {
    // The body is the active element while nothing has focus. This check keeps the effect from
    // taking focus away from a control that the user is already using when `mayStart` becomes true
    // later, for example after the cameras are listed.
    const isUntouched = document.activeElement === document.body;
    if (mayStart && isUntouched) next.current?.focus({ focusVisible: false } as FocusOptions);
  }, [mayStart]);
  // Merges into the latest state, so changes made in quick succession don't overwrite each other.
  // Fields that depend on each other belong in one call: choosing no camera sets `cameraId` to ''
  // and `videoMode` to 'screen' together, so no render shows a camera mode without a camera.
  const set = (change: Partial<VideoForm>) => setForm((before) => ({ ...before, ...change }));
  const hasScreen = recordsScreen(form);
  // True for the fixed sizes and for a custom area. The resolution field is then disabled and its
  // hint changes.
  const isDrawn = form.areaChoice !== 'fullscreen';

  const chooseArea = (areaChoice: AreaSetting) => {
    // Stores the area as soon as it is chosen, so the choice is kept even if the dialog is
    // cancelled.
    storeArea(areaChoice);
    set({ areaChoice });
  };
  const submit = () => {
    // Nothing here sets this back to false. The fields and both buttons stay blocked, which
    // prevents a second submission, until a new request remounts the form.
    setWorking(true);
    // The lists are passed along because the form can hold an ID that is no longer present. With
    // displays '1' and '2', a remembered '7' is submitted as '1'.
    onSubmit(settingsOf(form, devices, displays));
  };

  return (
    <main className={styles.dialog} role="dialog" aria-label={translator.__('capture_dialog_settings')}>
      <div className={styles.content}>
        <fieldset className={styles.fields} disabled={isWorking}>
          <SegmentedControl
            className={styles.wide}
            aria-label={translator.__('capture_dialog_source')}
            disabled={isWorking}
            value={form.videoMode}
            data={[
              option('screen', 'capture_dialog_screen'),
              option('both', 'capture_dialog_both'),
              option('camera', 'capture_dialog_camera_only'),
            ]}
            onChange={(videoMode) => set({ videoMode: videoMode as VideoForm['videoMode'] })}
          />
          {hasScreen && (
            <Field
              label={translator.__('capture_dialog_area')}
              value={form.areaChoice}
              options={[
                option('fullscreen', 'capture_dialog_full_screen'),
                ...fixedAreas.map((area) => ({ value: area, label: area.replace('x', '×') })),
                option('custom', 'capture_dialog_custom_size'),
              ]}
              onChange={(area) => chooseArea(area as AreaSetting)}
            />
          )}
          {isDisplayChoiceNeeded(form, displays) && (
            <Field
              label={displayFieldLabel ?? translator.__('capture_dialog_display')}
              value={form.displayId}
              options={displays.map(({ id, label }) => ({ value: id, label }))}
              onChange={(displayId) => set({ displayId })}
            />
          )}
          <h2>{translator.__('capture_dialog_recording_settings')}</h2>
          <Field
            label={translator.__('capture_dialog_camera')}
            value={shownCamera(form, devices.cameras)}
            options={[
              ...(form.videoMode === 'camera' ? [] : [option('', 'capture_dialog_none')]),
              ...toOptions(devices.cameras),
            ]}
            isDisabled={devices.cameras.length === 0 || form.videoMode === 'screen'}
            onChange={(cameraId) => set(cameraId ? { cameraId } : { cameraId, videoMode: 'screen' })}
          />
          <Field
            label={translator.__('capture_dialog_microphone')}
            value={shownMicrophone(form, devices.microphones)}
            options={[option('', 'capture_dialog_no_audio'), ...toOptions(devices.microphones)]}
            onChange={(microphoneId) => set({ microphoneId })}
          />
          {hasScreen && (
            <Field
              label={translator.__('capture_dialog_resolution')}
              value={form.resolution}
              options={[
                option('source', 'capture_dialog_native'),
                ...Object.entries(resolutions).map(([value, label]) => ({ value, label })),
              ]}
              isDisabled={isDrawn}
              hint={translator.__(isDrawn ? 'capture_dialog_resolution_drawn' : 'capture_dialog_resolution_cap')}
              onChange={(resolution) => set({ resolution: resolution as Resolution })}
            />
          )}
        </fieldset>
      </div>
      <footer className={styles.actions}>
        <Button variant="default" disabled={isWorking} onClick={onCancel}>
          {translator.__('capture_dialog_cancel')}
        </Button>
        <Button ref={next} loading={isWorking} disabled={!mayStart} onClick={submit}>
          {translator.__(isWorking ? 'capture_dialog_starting' : 'capture_dialog_next')}
        </Button>
      </footer>
    </main>
  );
}

interface FieldProps {
  label: string;
  value: string;
  options: Option[];
  isDisabled?: boolean;
  hint?: string;
  onChange: (value: string) => void;
}

/**
 * Passes on only real choices: `allowDeselect` keeps a second click from clearing the field, and
 * null is dropped. The check is against null because '' is a valid value that means no camera or
 * no microphone.
 */
function Field({ label, value, options, isDisabled = false, hint, onChange }: FieldProps): ReactNode {
  const id = useId();
  const field = (
    <Select
      id={id}
      aria-label={label}
      data={options}
      value={value}
      disabled={isDisabled}
      allowDeselect={false}
      checkIconPosition="right"
      maxDropdownHeight={200}
      onChange={(chosen) => chosen !== null && onChange(chosen)}
    />
  );
  // The `div` gives the tooltip a target that isn't disabled itself, so the hint can also explain
  // why the field is disabled.
  return (
    <>
      <label htmlFor={id}>{label}</label>
      {hint ? (
        <Tooltip label={hint} position="top" multiline maw={320}>
          <div>{field}</div>
        </Tooltip>
      ) : (
        field
      )}
    </>
  );
}
