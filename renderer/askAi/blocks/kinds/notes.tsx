/*
 * Renders the smaller blocks of an answer, such as notices, badges, progress bars and foldable
 * sections. Levels and variants are passed on as `data-level` attributes instead of separate class
 * names. Short texts go through `FindHighlightedText`, whereas the bodies of foldable sections go
 * through `renderMarkdown`, which the caller provides.
 */
import { ChartColumn } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { FindHighlightedText } from '../../answer/markdown/FindHighlightedText';
import styles from '../blocks.module.css';
import { asObjects, asText } from '../blockValues';
import type { BlockProps } from '../GenerativeUiBlock';
import { Heading } from './lists';

const LEVELS = ['info', 'success', 'warning', 'danger'];

/**
 * Replaces an unknown or missing level with the usual one of the caller, so "fatal" becomes "info"
 * in a notice and "warning" in an error.
 */
const levelOf = (value: unknown, usual: string) => (LEVELS.includes(asText(value)) ? asText(value) : usual);

/**
 * The role "status" lets screen readers finish what they are saying before they announce the
 * message.
 */
export const Notice = ({ component }: BlockProps) => (
  <p className={styles.notice} role="status" data-level={levelOf(component.level, 'info')}>
    <FindHighlightedText text={asText(component.message)} />
  </p>
);

/**
 * Unlike a notice, this has the role "alert", which screen readers announce immediately.
 */
export const ErrorState = ({ component }: BlockProps) => (
  <div className={styles.notice} role="alert" data-level={levelOf(component.level, 'warning')}>
    <Heading title={component.title} />
    <div>
      <FindHighlightedText text={asText(component.message)} />
    </div>
  </div>
);

/**
 * The variant is not compared with `LEVELS`, so any text ends up in the attribute.
 */
export const StatusBadge = ({ component }: BlockProps) => (
  <span className={styles.badge} data-level={asText(component.variant)}>
    <FindHighlightedText text={asText(component.text)} />
  </span>
);

export function ProgressBar({ component }: BlockProps) {
  const { value: done, max: most, label, show_percentage: isShown, variant } = component;
  const value = typeof done === 'number' ? done : 0;
  // A maximum of 0 or less would make the percentage meaningless, so 100 is used. A value of 30
  // with a maximum of 40 gives 75%. The text is not limited: 150 of 100 reads 150%, while the bar
  // is simply full.
  const max = typeof most === 'number' && most > 0 ? most : 100;
  return (
    <div>
      <div className={styles.progressHead}>
        <FindHighlightedText text={asText(label)} />{' '}
        {isShown !== false && (
          <span>
            <FindHighlightedText text={`${Math.round((value / max) * 100)}%`} />
          </span>
        )}
      </div>
      <progress
        className={styles.progress}
        value={value}
        max={max}
        aria-label={asText(label) || undefined}
        data-level={asText(variant)}
      />
    </div>
  );
}

/**
 * A section starts open only if `open` is exactly `true`; the text "true" is not enough.
 */
export const Accordion = ({ component, renderMarkdown }: BlockProps) =>
  asObjects(component.items).map(({ title, content, open }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: entries never change their order
    <details key={index} className={styles.details} open={open === true}>
      <summary>
        <FindHighlightedText text={asText(title)} />
      </summary>
      {renderMarkdown(asText(content))}
    </details>
  ));

/**
 * The second rule follows the label and exists only with it. It is hidden from screen readers,
 * which would otherwise announce two separators.
 */
export const Separator = ({ component }: BlockProps) => (
  <div className={styles.separator}>
    <hr />
    {asText(component.label) && (
      <>
        <FindHighlightedText text={asText(component.label)} />
        <hr aria-hidden />
      </>
    )}
  </div>
);

export const ReasoningSummary = ({ component, renderMarkdown }: BlockProps) => (
  <details className={styles.details}>
    <summary>{translator.__('ask_ai_how_computed')}</summary>
    {renderMarkdown(asText(component.summary))}
  </details>
);

/**
 * Shown in place of a component that this view can't display. Without `onOpenInBrowser`, only the
 * hint remains. The copy attribute marks it as not being part of the answer's own content.
 */
export const WebOnly = ({ onOpenInBrowser }: BlockProps) => (
  <p className={styles.muted} data-askai-copy-exclude>
    <Icon icon={ChartColumn} size={14} /> {translator.__('ask_ai_component_web_only')}{' '}
    {onOpenInBrowser && (
      <button type="button" className={controls.link} onClick={onOpenInBrowser}>
        {translator.__('ask_ai_open_in_browser')}
      </button>
    )}
  </p>
);
