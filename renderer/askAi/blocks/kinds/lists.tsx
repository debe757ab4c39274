/*
 * Renders the list-like blocks of an answer: metrics, key-value pairs, links and timeline steps.
 * Each component reads its entries with `asObjects` and turns every value into text with `asText`,
 * because the component's data is untyped. The texts go through `FindHighlightedText`, and
 * optional parts are left out when their text is empty. Links are passed to `onOpenLink`, or to
 * `onOpenInBrowser` if there is no such handler.
 */
import { Link, TrendingDown, TrendingUp } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { LinkText } from '../../../foundation/messageText/LinkText';
import { FindHighlightedText } from '../../answer/markdown/FindHighlightedText';
import { ServerIcon } from '../../ServerIcon';
import styles from '../blocks.module.css';
import { asObjects, asText } from '../blockValues';
import type { BlockProps } from '../GenerativeUiBlock';

/**
 * Gives `false` for an empty title, which React renders as nothing. Callers can therefore use it
 * without checking the title first.
 */
export const Heading = ({ title }: { title: unknown }) =>
  asText(title) !== '' && (
    <strong dir="auto">
      <FindHighlightedText text={asText(title)} />
    </strong>
  );

/**
 * The keys must match the two values that `MetricList` compares with. Any other trend is shown
 * without an icon, because the lookup would give undefined.
 */
const trends = { up: TrendingUp, down: TrendingDown };

/**
 * The explicit spaces separate label, value and change in the text content. JSX drops the line
 * breaks between elements, so "Sales" and "12" would otherwise become "Sales12".
 */
export const MetricList = ({ component }: BlockProps) => (
  <div className={styles.metrics}>
    {asObjects(component.metrics).map(({ label, value, trend, change }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: entries never change their order
      <div key={index} className={styles.box}>
        <span className={styles.muted}>
          <FindHighlightedText text={asText(label)} />
        </span>{' '}
        <strong className={styles.metric}>
          <FindHighlightedText text={asText(value)} />
          {(trend === 'up' || trend === 'down') && (
            <span data-trend={trend}>
              <Icon icon={trends[trend]} size={16} />
            </span>
          )}
        </strong>{' '}
        {asText(change) && (
          <small>
            <FindHighlightedText text={asText(change)} />
          </small>
        )}
      </div>
    ))}
  </div>
);

/**
 * Each pair is wrapped in a `div`, which HTML allows inside `dl`, so that a pair is one element
 * with one key. An entry without a value still gets its row.
 */
export const KeyValueList = ({ component }: BlockProps) => (
  <div>
    <Heading title={component.title} />
    <dl className={styles.pairs}>
      {asObjects(component.items).map(({ key, value }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: entries never change their order
        <div key={index}>
          <dt>
            <FindHighlightedText text={asText(key)} />
          </dt>
          <dd>
            <FindHighlightedText text={asText(value)} />
          </dd>
        </div>
      ))}
    </dl>
  </div>
);

/** The addresses of the links are not checked here. `onOpenLink` opens only safe ones. */
export const LinkList = ({ component, onOpenLink, onOpenInBrowser }: BlockProps) => (
  <div>
    <Heading title={component.title} />
    <ul className={styles.links}>
      {asObjects(component.items).map(({ url, label, icon, description }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: entries never change their order
        <li key={index}>
          <button
            type="button"
            className={controls.link}
            title={asText(url)}
            data-askai-copy-href={asText(url)}
            onClick={() => (onOpenLink ? onOpenLink(asText(url)) : onOpenInBrowser?.())}
          >
            <ServerIcon name={asText(icon)} otherwise={Link} size={14} />
            <LinkText address={asText(url)} label={asText(label)}>
              <FindHighlightedText text={asText(label)} />
            </LinkText>
          </button>
          {asText(description) && (
            <span className={styles.muted}>
              {' — '}
              <FindHighlightedText text={asText(description)} />
            </span>
          )}
        </li>
      ))}
    </ul>
  </div>
);

/**
 * Steps appear in the order in which they arrive; the timestamps are only shown, not sorted. A
 * step without a status counts as "pending". Other statuses reach `data-status` unchanged, so one
 * that the stylesheet doesn't know simply gets no style of its own.
 */
export const Timeline = ({ component }: BlockProps) => (
  <ol className={styles.timeline}>
    {asObjects(component.steps).map(({ status, title, description, timestamp }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: entries never change their order
      <li key={index} data-status={asText(status) || 'pending'}>
        <Heading title={title} />{' '}
        {asText(description) && (
          <div className={styles.muted}>
            <FindHighlightedText text={asText(description)} />
          </div>
        )}
        {asText(timestamp) && (
          <small>
            <FindHighlightedText text={asText(timestamp)} />
          </small>
        )}
      </li>
    ))}
  </ol>
);
