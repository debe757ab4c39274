/*
 * Shows the sources of an answer as cards, with a button to list more or fewer of them. The
 * component keeps no state: the parent decides whether the list is expanded and which card is
 * active, and gets each click reported. A click on a title hands over the index of the source and
 * the clicked button, so that the parent can open a preview and later return the focus.
 */
import { BookOpen, ExternalLink, TriangleAlert } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AskAiSource } from '../records/askAiRecords';
import styles from './AskAiSources.module.css';
import { plainExcerpt } from './plainExcerpt';

/**
 * With three sources, all are visible and there is no button. With four, the first three are
 * listed and the button appears.
 */
const FIRST_SOURCES = 3;

interface AskAiSourcesListProps {
  sources?: readonly AskAiSource[];
  onOpenLink?: (href: string) => void;
  onPreviewSource?: (index: number, element: HTMLElement) => void;
  expanded: boolean;
  onToggleSources: () => void;
  /**
   * Null and undefined match no card, so none is marked as active.
   */
  activeSourceIndex?: number | null;
}

type TitleProps = Pick<AskAiSourcesListProps, 'onOpenLink' | 'onPreviewSource'> & {
  source: AskAiSource;
  index: number;
};

/**
 * The title is a button only if a click can do something: either a preview is possible, or there
 * is both a link and a handler to open it.
 */
function SourceTitle({ source: { title, href }, index, onOpenLink, onPreviewSource }: TitleProps) {
  if (!onPreviewSource && !(href && onOpenLink)) return <strong dir="auto">{title}</strong>;
  return (
    <button
      type="button"
      className={controls.link}
      onClick={({ currentTarget }) => {
        // The preview takes precedence over the link. `currentTarget` is the button itself, even
        // if the user has clicked the icon or the text in it.
        if (onPreviewSource) onPreviewSource(index, currentTarget);
        else if (href) onOpenLink?.(href);
      }}
    >
      <Icon icon={onPreviewSource ? BookOpen : ExternalLink} size={14} />
      <span dir="auto">{title}</span>
    </button>
  );
}

/** Lists the first three sources of an answer, or all of them after a click. */
export function AskAiSourcesList(props: AskAiSourcesListProps) {
  const { sources = [], expanded, onToggleSources, activeSourceIndex, onOpenLink, onPreviewSource } = props;
  // Without sources, not even the heading with the count is shown.
  if (sources.length === 0) return null;
  const name = translator.__('ask_ai_sources');
  // The slice starts at 0, so each index is also valid in the full list, which the parent uses to
  // look up the source. An end of `undefined` makes `slice` return everything. The heading counts
  // all sources, even while only three are listed.
  return (
    <section className={styles.sources} aria-label={name} data-askai-copy-exclude>
      <h4>{`${name} · ${sources.length}`}</h4>
      {sources.slice(0, expanded ? undefined : FIRST_SOURCES).map((source, index) => (
        <article
          // biome-ignore lint/suspicious/noArrayIndexKey: the sources of an answer never change their order
          key={index}
          className={styles.card}
          tabIndex={-1}
          aria-label={source.title}
          data-active={index === activeSourceIndex || undefined}
        >
          <div className={styles.head}>
            {source.marker && <small>{source.marker}</small>}
            <SourceTitle source={source} index={index} onOpenLink={onOpenLink} onPreviewSource={onPreviewSource} />
          </div>
          {source.excerpt && <p dir="auto">{plainExcerpt(source.excerpt)}</p>}
          {source.trustLine && (
            <div className={styles.facts}>
              {source.trustLine.map(({ text, warning }) => (
                <span key={text} data-warning={warning || undefined}>
                  {warning && <Icon icon={TriangleAlert} size={12} />}
                  {text}
                </span>
              ))}
            </div>
          )}
          {(source.changedSince || source.appliesLabel || source.languageLabel) && (
            <div className={styles.facts}>
              {source.changedSince && <span data-warning>{translator.__('ask_ai_source_changed')}</span>}
              {source.appliesLabel && <span>{source.appliesLabel}</span>}
              {source.languageLabel && <span>{source.languageLabel}</span>}
            </div>
          )}
        </article>
      ))}
      {sources.length > FIRST_SOURCES && (
        <button type="button" className={controls.link} aria-expanded={expanded} onClick={onToggleSources}>
          {translator.__(expanded ? 'ask_ai_sources_less' : 'ask_ai_sources_all')}
        </button>
      )}
    </section>
  );
}
