/*
 * Renders the heading of a note section, with an optional mark and a group of tools beside it. The
 * parent decides through the optional props which of these appear; copying itself also happens
 * there.
 */
import { Copy } from 'lucide-react';
import type { ReactNode } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { ChatSection } from '../records/sharingRecords';
import type { ArtifactOutputType } from '../state/contentState';
import styles from './MeetingSections.module.css';

/**
 * Typed by `ChatSection`, so a new section there doesn't compile until it has a label here.
 */
const copyLabels: Record<ChatSection, string> = {
  summary: 'ai_notepad_copy_summary',
  insights: 'ai_notepad_copy_key_insights',
  action_items: 'ai_notepad_copy_action_items',
};

interface SectionHeadProps {
  /**
   * Becomes part of the heading's id. Sections refer to that id in `aria-labelledby`, as the
   * summary does with `ai-section-heading-summary`, so both must change together.
   */
  sectionKey: ArtifactOutputType;
  label: string;
  /**
   * Only selects the label of the copy button.
   */
  part: ChatSection;
  onCopy?: () => void;
  mark?: ReactNode;
  /**
   * Further tools after the copy button. Without this and `onCopy`, the group is left out, so that
   * screen readers don't meet an empty one.
   */
  bar?: ReactNode;
}

export function SectionHead({ sectionKey, label, part, onCopy, mark, bar }: SectionHeadProps) {
  const copyLabel = translator.__(copyLabels[part]);
  return (
    <header className={styles.head}>
      <h3 id={`ai-section-heading-${sectionKey}`}>{label}</h3>
      {mark}
      {(onCopy || bar) && (
        // biome-ignore lint/a11y/useSemanticElements: a group of buttons, not of form fields
        <div
          role="group"
          className={styles.tools}
          aria-label={translateFormat('ai_notepad_section_actions', { section: label })}
        >
          {onCopy && (
            <button
              type="button"
              className={`${controls.iconButton} ${controls.small}`}
              title={copyLabel}
              aria-label={copyLabel}
              onClick={onCopy}
            >
              <Icon icon={Copy} size={14} />
            </button>
          )}
          {bar}
        </div>
      )}
    </header>
  );
}
