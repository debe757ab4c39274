/*
 * Draws a chart from an answer as an SVG, or shows its numbers as a table. `AskAiChart` normalizes
 * the unchecked component once and passes the same data to both views. While the drawing is
 * visible, the table stays in the page but visually hidden, so screen readers can still reach the
 * numbers. The drawing takes its coordinates from `chartGeometry` and keeps one selected place,
 * which the mouse and the keyboard both move and which is described in words below the chart.
 */
import { VisuallyHidden } from '@mantine/core';
import { type KeyboardEvent, useMemo, useState } from 'react';
import { clamp } from '../../../common/clamp';
import { cutText } from '../../../common/cutText';
import { translator } from '../../foundation/text/translator';
import type { AskAiComponent } from '../records/askAiRecords';
import styles from './blocks.module.css';
import { CHART, chartGeometry } from './chartGeometry';
import { type ChartData, normalizeChartData } from './normalizeChartData';

/**
 * A series takes the colour at its own index, both in the drawing and in the legend, so the two
 * match. The lookup does not wrap around, so this list must be at least as long as the largest
 * number of series that reaches the drawing.
 */
const COLOURS = [
  'var(--accent-text)',
  'var(--success)',
  'var(--warning)',
  'var(--mantine-color-cyan-6)',
  'var(--danger)',
  'var(--text-muted)',
  'var(--accent)',
  'var(--text)',
];
const MOST_LABEL_CHARS = 18;
const MOST_WRITTEN_LABELS = 10;

/**
 * The undefined locale means the default locale of the runtime. Exact numbers are for the table
 * and the descriptions; compact ones keep the value axis narrow, for example "1.2K" for 1234 in
 * English.
 */
const exact = new Intl.NumberFormat(undefined, { maximumFractionDigits: 4 });
const compact = new Intl.NumberFormat(undefined, { notation: 'compact', maximumFractionDigits: 1 });

/**
 * Both numbers are zero-based indexes into the labels and the series of the chart data, not
 * coordinates.
 */
interface Place {
  label: number;
  series: number;
}

/**
 * Keeps an index inside a list: with a length of 5, index 5 becomes 4 and index -1 becomes 0.
 */
const within = (index: number, length: number) => clamp(index, 0, length - 1);

/**
 * Gives, for example, "Mon · Series 1: 5". A gap and an index beyond the end of the values both
 * become a dash, while a real zero is written as a number.
 */
function describe({ labels, series }: ChartData, place: Place): string {
  const value = series[place.series]?.values[place.label] ?? null;
  return `${labels[place.label]} · ${series[place.series]?.label}: ${value === null ? '—' : exact.format(value)}`;
}

/**
 * Left and right move along the labels, up and down switch between series, and Home and End keep
 * the series. Null means that the key does not move the selection, so the caller can leave it to
 * the browser.
 */
function movedPlace(key: string, { label, series }: Place, data: ChartData): Place | null {
  const last = data.labels.length - 1;
  const moves: Record<string, Place> = {
    ArrowRight: { label: label + 1, series },
    ArrowLeft: { label: label - 1, series },
    ArrowDown: { label, series: series + 1 },
    ArrowUp: { label, series: series - 1 },
    Home: { label: 0, series },
    End: { label: last, series },
  };
  const next = moves[key];
  // The selection stops at the edges instead of wrapping around. With 5 labels, ArrowRight at
  // index 4 asks for 5 and gets 4 again.
  return next ? { label: within(next.label, last + 1), series: within(next.series, data.series.length) } : null;
}

function LabelAxis({ labels, centreOf }: { labels: readonly string[]; centreOf: (label: number) => number }) {
  // Writes at most about ten labels so that they don't overlap. For example, 25 labels give a step
  // of 3, so indexes 0, 3, 6 and so on up to 24 are written; 10 or fewer labels are all written.
  const step = Math.max(1, Math.ceil(labels.length / MOST_WRITTEN_LABELS));
  return labels.map((label, index) => {
    if (index % step !== 0) return null;
    const x = centreOf(index);
    // The text ends at its anchor and is rotated around that same point, so it runs down to the
    // left while its end stays below the mark. A long label is cut to 17 characters plus the
    // ellipsis, and its tooltip keeps the full text.
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: two labels may be equal
      <text key={index} x={x} y={262} textAnchor="end" transform={`rotate(-30 ${x} 262)`}>
        {label.length > MOST_LABEL_CHARS ? `${cutText(label, MOST_LABEL_CHARS - 1)}…` : label}
        <title>{label}</title>
      </text>
    );
  });
}

function Drawing({ data, title }: { data: ChartData; title: string }) {
  const [selected, setSelected] = useState<Place | null>(null);
  const geometry = useMemo(() => chartGeometry(data), [data]);
  // The selection outlives a change of the data, so it is limited again on each render. If label 6
  // was selected and the new data has 3 labels, label 2 is used.
  const place = selected && {
    label: within(selected.label, data.labels.length),
    series: within(selected.series, data.series.length),
  };

  // Only keys that move the selection lose their default action, which keeps arrows, Home and End
  // from scrolling the page while Tab still leaves the chart. Without a selection, movement starts
  // from the first value.
  function onKeyDown(event: KeyboardEvent): void {
    const next = movedPlace(event.key, place ?? { label: 0, series: 0 }, data);
    if (!next) return;
    event.preventDefault();
    setSelected(next);
  }

  // The drawing is left out when an answer is copied, because the table already carries the same
  // numbers. Focusing the chart selects the first value only if nothing is selected yet, so
  // returning to it keeps the place.
  return (
    <div className={styles.chart} data-askai-copy-exclude>
      <svg
        className={styles.drawing}
        viewBox={`0 0 ${CHART.width} ${CHART.height}`}
        role="img"
        aria-label={`${title}. ${translator.__('ask_ai_chart_keyboard')}`}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: arrow keys select the values of the chart
        tabIndex={0}
        onFocus={() => setSelected((known) => known ?? { label: 0, series: 0 })}
        onKeyDown={onKeyDown}
      >
        {geometry.grid.map(({ y, value }) => (
          <g key={y}>
            <line x1={CHART.left} x2={CHART.right} y1={y} y2={y} stroke="var(--line)" />
            <text x={72} y={y + 4} textAnchor="end">
              {compact.format(value)}
            </text>
          </g>
        ))}
        <line x1={CHART.left} x2={CHART.right} y1={geometry.zero} y2={geometry.zero} stroke="var(--text-muted)" />
        {geometry.marks.map((marks, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two series may have the same label
          <g key={index} fill={COLOURS[index]}>
            {data.kind === 'line' && (
              <path
                d={geometry.lineOf(index)}
                fill="none"
                stroke={COLOURS[index]}
                strokeWidth={2.5}
                strokeDasharray={index % 2 ? '6 3' : undefined}
              />
            )}
            {marks.map((mark) => {
              const select = () => setSelected({ label: mark.label, series: mark.series });
              // `data-selected` is undefined rather than false, because React would write false as
              // the text "false" and a selector for the attribute would still match.
              const shared = {
                onMouseEnter: select,
                onClick: select,
                'data-selected': place?.label === mark.label && place.series === index ? true : undefined,
              };
              const hint = describe(data, mark);
              return data.kind === 'line' ? (
                <circle key={mark.label} cx={mark.x} cy={mark.y} r={4} {...shared}>
                  <title>{hint}</title>
                </circle>
              ) : (
                <rect key={mark.label} {...geometry.barOf(mark)} {...shared}>
                  <title>{hint}</title>
                </rect>
              );
            })}
          </g>
        ))}
        <LabelAxis labels={data.labels} centreOf={geometry.centreOf} />
      </svg>
      <div className={styles.legend}>
        {data.series.map(({ label }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two series may have the same label
          <span key={index}>
            <i style={{ background: COLOURS[index] }} />
            {label}
          </span>
        ))}
      </div>
      <p className={styles.muted} role="status">
        {place ? describe(data, place) : translator.__('ask_ai_chart_hover')}
      </p>
    </div>
  );
}

/**
 * The caption names the table both for screen readers and in copied text, although it is not
 * visible.
 */
const DataTable = ({ data, title }: { data: ChartData; title: string }) => (
  <div className={styles.scroll}>
    <table className={styles.table}>
      <VisuallyHidden component="caption">{`${title} — ${translator.__('ask_ai_chart_data')}`}</VisuallyHidden>
      <thead>
        <tr>
          <th scope="col">{translator.__('ask_ai_chart_label')}</th>
          {data.series.map(({ label }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two series may have the same label
            <th key={index} scope="col">
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {data.labels.map((label, row) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two labels may be equal
          <tr key={row}>
            <th scope="row">{label}</th>
            {data.series.map(({ values }, index) => {
              // A row beyond the end of a series' values is treated like a gap and shows a dash,
              // so every row keeps the same number of cells.
              const value = values[row] ?? null;
              // biome-ignore lint/suspicious/noArrayIndexKey: two series may have the same label
              return <td key={index}>{value === null ? '—' : exact.format(value)}</td>;
            })}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
);

/** A bar or line chart. The user can switch to a table with the same numbers. */
export function AskAiChart({ component }: { component: AskAiComponent }) {
  // The result is reused until the component object itself is replaced, which also keeps `data`
  // stable for the memoized geometry in the drawing. Null means that the component cannot be shown
  // as a chart.
  const data = useMemo(() => normalizeChartData(component, translator.__('ask_ai_chart_series')), [component]);
  const [isTableChosen, setTableChosen] = useState(false);
  if (!data) return <p className={styles.muted}>{translator.__('ask_ai_chart_unavailable')}</p>;
  const title = data.title || translator.__('ask_ai_chart');
  // Data of the kind "table" has no drawing, so it ignores the user's choice and the switch is not
  // offered.
  const isTable = data.kind === 'table' || isTableChosen;
  // The same element is placed either visibly or inside the hidden wrapper, never in both, so the
  // numbers are in the page exactly once.
  const table = <DataTable data={data} title={title} />;
  return (
    <div className={styles.box}>
      <div className={styles.chartHead}>
        <strong dir="auto">{title}</strong>
        {data.kind !== 'table' && (
          <span className={styles.views} data-askai-copy-exclude>
            <button type="button" aria-pressed={!isTable} onClick={() => setTableChosen(false)}>
              {translator.__('ask_ai_chart')}
            </button>
            <button type="button" aria-pressed={isTable} onClick={() => setTableChosen(true)}>
              {translator.__('ask_ai_chart_data')}
            </button>
          </span>
        )}
      </div>
      {!isTable && <Drawing data={data} title={title} />}
      {isTable ? table : <VisuallyHidden component="div">{table}</VisuallyHidden>}
      {data.limited && <p className={styles.muted}>{translator.__('ask_ai_chart_limited')}</p>}
    </div>
  );
}
