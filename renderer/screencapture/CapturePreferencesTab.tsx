/*
 * Draws one checkbox for each capture preference, the native one only on macOS. Each checkbox
 * reads its stored value when it mounts, then keeps it in its own state and writes every change
 * back to storage.
 */
import { Checkbox } from '@mantine/core';
import { useState } from 'react';
import { platform } from '../foundation/platform/platform';
import { translator } from '../foundation/text/translator';
import { PreferenceSection } from '../preferences/tabs/PreferenceSection';
import {
  type CapturePreference,
  copyCaptureToClipboardEnabled,
  copyLinkEarlyEnabled,
  nativeCaptureEnabled,
  saveCapturePreference,
} from './capturePreferences';

interface SwitchProps {
  name: CapturePreference;
  /**
   * Must read the same preference that `name` saves, because nothing else links the two.
   */
  read: () => boolean;
  /** Translation key of the label. The explanation below it has the same key with the suffix `_hint`. */
  label: string;
}

function CaptureSwitch({ name, read, label }: SwitchProps) {
  // Passes the function itself, so that React reads the storage for the initial state only, not at
  // every render.
  const [isOn, setOn] = useState(read);
  return (
    <Checkbox
      label={translator.__(label)}
      description={translator.__(`${label}_hint`)}
      checked={isOn}
      onChange={({ currentTarget: { checked } }) => {
        saveCapturePreference(name, checked);
        setOn(checked);
      }}
    />
  );
}

/** The Screenshots section of the general preferences. */
export const CapturePreferencesTab = () => (
  <PreferenceSection title="screenshot_options">
    <CaptureSwitch name="copyToClipboard" read={copyCaptureToClipboardEnabled} label="copy_screenshot_to_clipboard" />
    <CaptureSwitch name="copyLinkEarly" read={copyLinkEarlyEnabled} label="copy_link_early" />
    {platform.env.isMac && (
      <CaptureSwitch name="nativeCapture" read={nativeCaptureEnabled} label="use_native_capture" />
    )}
  </PreferenceSection>
);
