import { machineTimeZone, resolveTimeZone } from '../../../foundation/dates/timeZones';

const zonesByAbbreviations: Record<string, string> = {
  'PT PST PDT': 'America/Los_Angeles',
  'MT MST MDT': 'America/Denver',
  'CT CST CDT': 'America/Chicago',
  'ET EST EDT': 'America/New_York',
  'AKST AKDT': 'America/Anchorage',
  HST: 'Pacific/Honolulu',
  'UTC GMT': 'UTC',
  BST: 'Europe/London',
  'CET CEST': 'Europe/Paris',
  'EET EEST': 'Europe/Athens',
  IST: 'Asia/Kolkata',
  SGT: 'Asia/Singapore',
  HKT: 'Asia/Hong_Kong',
  JST: 'Asia/Tokyo',
  KST: 'Asia/Seoul',
  'AEST AEDT AET': 'Australia/Sydney',
  'NZST NZDT': 'Pacific/Auckland',
  GST: 'Asia/Dubai',
  PKT: 'Asia/Karachi',
};

/**
 * Time zones, keyed by abbreviation, for example PST. If an abbreviation can mean several time zones, the most common
 * one is used.
 */
export const timeZoneAbbreviations: ReadonlyMap<string, string> = new Map(
  Object.entries(zonesByAbbreviations).flatMap(([names, zone]) => names.split(' ').map((name) => [name, zone])),
);

export const UTC_OFFSET_PATTERN = /^(?:UTC|GMT)([+-])(\d{1,2}):?(\d{2})?$/;

/** Returns the given time zone, or the computer's own time zone if the browser doesn't know the given one. */
export const knownZoneOrGuess = (zone: string | null | undefined): string => resolveTimeZone(zone) ?? machineTimeZone();
