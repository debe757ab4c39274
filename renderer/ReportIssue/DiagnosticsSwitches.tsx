/*
 * Shows the switches for the screenshot and the logs, with a preview of the picture. The draft
 * comes from the parent and each switch hands back only the field it changes, so a switch moves
 * only once the parent has passed down a new draft. The one state kept here is the preview's
 * object URL.
 */
import { Switch } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';
import styles from './HelpSupportForm.module.css';
import type { ReportDraft } from './reportDraft';

function ScreenshotPreview({ screenshot }: { screenshot: File }) {
  const [address, setAddress] = useState('');
  useEffect(() => {
    // An object URL keeps its file in memory until it is revoked. The cleanup does that when the
    // screenshot changes and when the preview goes, for instance on switching the screenshot off.
    const made = URL.createObjectURL(screenshot);
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [screenshot]);
  // The effect runs after the first render, so there is no address yet and an image would have an
  // empty source.
  if (!address) return null;
  return <img className={styles.preview} src={address} alt={translator.__('report_issue_screenshot_alt')} />;
}

interface DiagnosticsSwitchesProps {
  draft: ReportDraft;
  onChange: (changes: Partial<ReportDraft>) => void;
}

/** What goes along beside the person's own files, for them to see and to leave out. */
export function DiagnosticsSwitches({ draft, onChange }: DiagnosticsSwitchesProps) {
  const { kind, answers, screenshot, includeScreenshot, includeLogs } = draft;
  // Both checks are needed: answers outlive a change of kind, so a question can still hold the
  // problem type 'crash'.
  const isCrash = kind === 'problem' && answers.problemType === 'crash';
  return (
    <div className={styles.switches}>
      {screenshot && (
        <div>
          <Switch
            label={translator.__('report_issue_include_screenshot')}
            description={includeScreenshot && translator.__('report_issue_include_screenshot_note')}
            checked={includeScreenshot}
            onChange={(event) => onChange({ includeScreenshot: event.currentTarget.checked })}
          />
          {includeScreenshot && <ScreenshotPreview screenshot={screenshot} />}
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
          <p className={styles.warning} role="status">
            <Icon icon={TriangleAlert} size={16} />
            {translator.__('report_issue_logs_off_crash_note')}
          </p>
        )}
      </div>
    </div>
  );
}
