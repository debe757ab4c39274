/*
 * Shows the switches for the screenshot and the logs, and passes each click up as a partial change
 * of the draft. The draft is the only source of the switch positions, so a switch moves once the
 * parent has stored the change. What appears below a switch is scrolled into view: the preview
 * after its image has loaded, the crash warning as soon as it is in the page.
 */
import { Switch } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';
import styles from './HelpSupportForm.module.css';
import type { ReportDraft } from './reportDraft';

/** Scrolls to content that has appeared below a switch, because it may be outside the visible part of the form. */
const reveal = (element: HTMLElement | null): void => element?.scrollIntoView({ block: 'nearest' });

interface ScreenshotPreviewProps {
  screenshot: File;
  /**
   * Called when the image has loaded. Its height is known by then, so scrolling can bring it into
   * view.
   */
  onShown: (image: HTMLElement) => void;
}

function ScreenshotPreview({ screenshot, onShown }: ScreenshotPreviewProps) {
  const [address, setAddress] = useState('');
  // Each file gets its own object URL, which is revoked when the file changes or the preview
  // disappears. Without that, the browser would keep the image data for as long as the page lives.
  useEffect(() => {
    const made = URL.createObjectURL(screenshot);
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [screenshot]);
  // The effect runs after the first render, so there is no address yet at that point.
  if (!address) return null;
  return (
    <img
      className={styles.preview}
      src={address}
      alt={translator.__('report_issue_screenshot_alt')}
      onLoad={(event) => onShown(event.currentTarget)}
    />
  );
}

interface DiagnosticsSwitchesProps {
  draft: ReportDraft;
  onChange: (changes: Partial<ReportDraft>) => void;
}

/** Lets the user decide whether to send a screenshot and the logs. */
export function DiagnosticsSwitches({ draft, onChange }: DiagnosticsSwitchesProps) {
  const { kind, answers, screenshot, includeScreenshot, includeLogs } = draft;
  /**
   * True after the user has clicked the switch for the screenshot. The form must not scroll to the screenshot before
   * that.
   */
  const isAskedFor = useRef(false);
  // The kind is checked too, because one answers object serves all kinds of report.
  const isCrash = kind === 'problem' && answers.problemType === 'crash';
  return (
    <div className={styles.switches}>
      {screenshot && (
        <div>
          <Switch
            label={translator.__('report_issue_include_screenshot')}
            description={includeScreenshot && translator.__('report_issue_include_screenshot_note')}
            checked={includeScreenshot}
            onChange={(event) => {
              // Set before the draft changes, because the preview reads it later, when the image
              // loads. A ref is enough: nothing on screen depends on it.
              isAskedFor.current = true;
              onChange({ includeScreenshot: event.currentTarget.checked });
            }}
          />
          {includeScreenshot && (
            <ScreenshotPreview screenshot={screenshot} onShown={(image) => isAskedFor.current && reveal(image)} />
          )}
        </div>
      )}
      <div>
        <Switch
          label={translator.__('report_issue_include_logs')}
          description={translator.__('report_issue_include_logs_note')}
          checked={includeLogs}
          onChange={(event) => onChange({ includeLogs: event.currentTarget.checked })}
        />
        {isCrash && !includeLogs && (
          <p ref={reveal} className={styles.warning} role="status">
            <Icon icon={TriangleAlert} size={16} />
            {translator.__('report_issue_logs_off_crash_note')}
          </p>
        )}
      </div>
    </div>
  );
}
