/*
 * Provides sample customers and builds the reply objects that link a note to one of them and to
 * its logged activity.
 */
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Note } from './notes';

/** Sample customers, as from the company's sales system. */
export const accounts = [
  { id: 71, name: 'Alpine Outfitters', domain: 'alpine-outfitters.example', mine: true },
  { id: 72, name: 'Nordlys Reiser', domain: 'nordlys.example', mine: true },
  { id: 73, name: 'Sierra School of Climbing', domain: 'sierra-climbing.example', mine: false },
  { id: 74, name: 'Harbour & Sons Sailing', domain: 'harbour-sailing.example', mine: false },
];

/**
 * Null, both for a note without an account and for an id that isn't in the list.
 */
export function accountPayload(id: number | null) {
  const account = accounts.find((each) => each.id === id);
  return account ? { id: account.id, name: account.name } : null;
}

/**
 * A note without an activity still gets a payload: its id is then 0, and `isoTime` receives null.
 */
export const activityPayload = (company: Company, { activity, accountId }: Note) => ({
  id: activity?.id ?? 0,
  url: `${company.address}/apps/crm/activities/${activity?.id}`,
  account: accountPayload(accountId),
  activity_type: 'meeting',
  type_label: 'Meeting',
  logged_at: isoTime(activity?.at ?? null),
});
