/*
 * Draws up to two cards from one answer: requests that need a decision, and things to acknowledge.
 * Each card appears on its own, depending on its own count. The rows get their keys from the
 * `rowKeys` rules, and the same key is used to ask for the `tabIndex`. Clicks go back to the
 * parent, together with the request they belong to where it matters.
 */
import { translator } from '../../foundation/text/translator';
import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest, WaitingOnYou } from '../homeSchemas';
import { acknowledgeRowKey, requestRowKey } from '../rules/rowKeys';
import { AcknowledgeRow } from './AcknowledgeRow';
import { RequestRow } from './RequestRow';
import { ShowingCount } from './rowPieces';
import { TodayCard } from './TodayCard';

interface WaitingCardsProps {
  waiting: WaitingOnYou;
  zone: string | null;
  now: number;
  /**
   * Both cards use this one page for "See all".
   */
  webPath: string;
  online: boolean;
  busy: boolean;
  /**
   * Expects the key of a row as made by `requestRowKey` or `acknowledgeRowKey`, not an id.
   */
  tabIndexFor: (key: string) => 0 | -1;
  onDetails: (request: DecisionRequest) => void;
  onDecide: (request: DecisionRequest, verdict: Verdict) => void;
  onOpen: (address: string) => void;
  onOpenBrowser: (address: string) => void;
}

/**
 * Lists requests to decide, and things to acknowledge. Also shows how many there are in total, because the server may
 * send only some of them.
 */
export function WaitingCards(props: WaitingCardsProps) {
  const { waiting, zone, now, webPath, online, busy, tabIndexFor, onDetails, onDecide, onOpen, onOpenBrowser } = props;
  // The two halves have different shapes: `to_decide` has its own count and items, while the
  // things to acknowledge are in `items` at the top level, with their count next to them.
  const { to_decide: toDecide, to_acknowledge_count: acknowledgeCount, items } = waiting;
  const onSeeAll = () => onOpenBrowser(webPath);
  // The counts decide whether a card appears, not the lengths of the lists. With a count of 12 and
  // 5 items sent, the card has 5 rows and the line with both numbers. With a count of 12 and no
  // items, the heading and that line still appear, so the user can reach the rest.
  return (
    <>
      {toDecide.count > 0 && (
        <TodayCard title={translator.__('home_to_decide')}>
          {toDecide.items.map((row) => (
            <RequestRow
              key={requestRowKey(row)}
              row={row}
              zone={zone}
              now={now}
              online={online}
              busy={busy}
              tabIndex={tabIndexFor(requestRowKey(row))}
              onDetails={() => onDetails(row)}
              onDecide={(verdict) => onDecide(row, verdict)}
              onOpen={() => row.url && onOpen(row.url)}
            />
          ))}
          <ShowingCount shown={toDecide.items.length} total={toDecide.count} onSeeAll={onSeeAll} />
        </TodayCard>
      )}
      {acknowledgeCount > 0 && (
        <TodayCard title={translator.__('home_to_acknowledge')}>
          {items.map((row) => (
            <AcknowledgeRow
              key={acknowledgeRowKey(row)}
              row={row}
              zone={zone}
              now={now}
              onOpen={onOpen}
              tabIndex={tabIndexFor(acknowledgeRowKey(row))}
            />
          ))}
          <ShowingCount shown={items.length} total={acknowledgeCount} onSeeAll={onSeeAll} />
        </TodayCard>
      )}
    </>
  );
}
