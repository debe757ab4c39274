/*
 * Turns the time zone name in the user's settings into one that `Intl` accepts, and uses the
 * computer's zone if that fails. `getUserTimeZone` passes the setting to `resolveTimeZone`, which
 * remembers what `lookUpZone` finds; that function tries the name itself first and the table
 * second, and checks both with `platformZone`. The module shares two pieces of state: a map of
 * names that is never emptied, and the computer's zone, which expires after a minute. Comparing
 * two zones uses neither of them.
 */
import { Conf } from '../config/Conf';

/** Maps the server's names of time zones to standard names, for example "Fiji" to "Pacific/Fiji". */
export const zoneNameTable: Readonly<Record<string, string>> = {
  'International Date Line West': 'Etc/GMT+12',
  'Midway Island': 'Pacific/Midway',
  'American Samoa': 'Pacific/Pago_Pago',
  Hawaii: 'Pacific/Honolulu',
  Alaska: 'America/Juneau',
  'Pacific Time (US & Canada)': 'America/Los_Angeles',
  Tijuana: 'America/Tijuana',
  'Mountain Time (US & Canada)': 'America/Denver',
  Arizona: 'America/Phoenix',
  Chihuahua: 'America/Chihuahua',
  Mazatlan: 'America/Mazatlan',
  'Central Time (US & Canada)': 'America/Chicago',
  Saskatchewan: 'America/Regina',
  Guadalajara: 'America/Mexico_City',
  'Mexico City': 'America/Mexico_City',
  Monterrey: 'America/Monterrey',
  'Central America': 'America/Guatemala',
  'Eastern Time (US & Canada)': 'America/New_York',
  'Indiana (East)': 'America/Indiana/Indianapolis',
  Bogota: 'America/Bogota',
  Lima: 'America/Lima',
  Quito: 'America/Lima',
  'Atlantic Time (Canada)': 'America/Halifax',
  Caracas: 'America/Caracas',
  'La Paz': 'America/La_Paz',
  Santiago: 'America/Santiago',
  Asuncion: 'America/Asuncion',
  Newfoundland: 'America/St_Johns',
  Brasilia: 'America/Sao_Paulo',
  'Buenos Aires': 'America/Argentina/Buenos_Aires',
  Montevideo: 'America/Montevideo',
  Georgetown: 'America/Guyana',
  'Puerto Rico': 'America/Puerto_Rico',
  Greenland: 'America/Nuuk',
  'Mid-Atlantic': 'Atlantic/South_Georgia',
  Azores: 'Atlantic/Azores',
  'Cape Verde Is.': 'Atlantic/Cape_Verde',
  Dublin: 'Europe/Dublin',
  Edinburgh: 'Europe/London',
  Lisbon: 'Europe/Lisbon',
  London: 'Europe/London',
  Casablanca: 'Africa/Casablanca',
  Monrovia: 'Africa/Monrovia',
  UTC: 'Etc/UTC',
  Belgrade: 'Europe/Belgrade',
  Bratislava: 'Europe/Bratislava',
  Budapest: 'Europe/Budapest',
  Ljubljana: 'Europe/Ljubljana',
  Prague: 'Europe/Prague',
  Sarajevo: 'Europe/Sarajevo',
  Skopje: 'Europe/Skopje',
  Warsaw: 'Europe/Warsaw',
  Zagreb: 'Europe/Zagreb',
  Brussels: 'Europe/Brussels',
  Copenhagen: 'Europe/Copenhagen',
  Madrid: 'Europe/Madrid',
  Paris: 'Europe/Paris',
  Amsterdam: 'Europe/Amsterdam',
  Berlin: 'Europe/Berlin',
  Bern: 'Europe/Zurich',
  Zurich: 'Europe/Zurich',
  Rome: 'Europe/Rome',
  Stockholm: 'Europe/Stockholm',
  Vienna: 'Europe/Vienna',
  'West Central Africa': 'Africa/Algiers',
  Bucharest: 'Europe/Bucharest',
  Cairo: 'Africa/Cairo',
  Helsinki: 'Europe/Helsinki',
  Kyiv: 'Europe/Kyiv',
  Riga: 'Europe/Riga',
  Sofia: 'Europe/Sofia',
  Tallinn: 'Europe/Tallinn',
  Vilnius: 'Europe/Vilnius',
  Athens: 'Europe/Athens',
  Istanbul: 'Europe/Istanbul',
  Minsk: 'Europe/Minsk',
  Jerusalem: 'Asia/Jerusalem',
  Harare: 'Africa/Harare',
  Pretoria: 'Africa/Johannesburg',
  Kaliningrad: 'Europe/Kaliningrad',
  Moscow: 'Europe/Moscow',
  'St. Petersburg': 'Europe/Moscow',
  Volgograd: 'Europe/Volgograd',
  Samara: 'Europe/Samara',
  Kuwait: 'Asia/Kuwait',
  Riyadh: 'Asia/Riyadh',
  Nairobi: 'Africa/Nairobi',
  Baghdad: 'Asia/Baghdad',
  Tehran: 'Asia/Tehran',
  'Abu Dhabi': 'Asia/Muscat',
  Muscat: 'Asia/Muscat',
  Baku: 'Asia/Baku',
  Tbilisi: 'Asia/Tbilisi',
  Yerevan: 'Asia/Yerevan',
  Kabul: 'Asia/Kabul',
  Ekaterinburg: 'Asia/Yekaterinburg',
  Islamabad: 'Asia/Karachi',
  Karachi: 'Asia/Karachi',
  Tashkent: 'Asia/Tashkent',
  Chennai: 'Asia/Kolkata',
  Kolkata: 'Asia/Kolkata',
  Mumbai: 'Asia/Kolkata',
  'New Delhi': 'Asia/Kolkata',
  Kathmandu: 'Asia/Kathmandu',
  Dhaka: 'Asia/Dhaka',
  'Sri Jayawardenepura': 'Asia/Colombo',
  Almaty: 'Asia/Almaty',
  Astana: 'Asia/Almaty',
  Novosibirsk: 'Asia/Novosibirsk',
  Rangoon: 'Asia/Yangon',
  Bangkok: 'Asia/Bangkok',
  Hanoi: 'Asia/Bangkok',
  Jakarta: 'Asia/Jakarta',
  Krasnoyarsk: 'Asia/Krasnoyarsk',
  Beijing: 'Asia/Shanghai',
  Chongqing: 'Asia/Chongqing',
  'Hong Kong': 'Asia/Hong_Kong',
  Urumqi: 'Asia/Urumqi',
  'Kuala Lumpur': 'Asia/Kuala_Lumpur',
  Singapore: 'Asia/Singapore',
  Taipei: 'Asia/Taipei',
  Perth: 'Australia/Perth',
  Irkutsk: 'Asia/Irkutsk',
  Ulaanbaatar: 'Asia/Ulaanbaatar',
  Seoul: 'Asia/Seoul',
  Osaka: 'Asia/Tokyo',
  Sapporo: 'Asia/Tokyo',
  Tokyo: 'Asia/Tokyo',
  Yakutsk: 'Asia/Yakutsk',
  Darwin: 'Australia/Darwin',
  Adelaide: 'Australia/Adelaide',
  Canberra: 'Australia/Canberra',
  Melbourne: 'Australia/Melbourne',
  Sydney: 'Australia/Sydney',
  Brisbane: 'Australia/Brisbane',
  Hobart: 'Australia/Hobart',
  Vladivostok: 'Asia/Vladivostok',
  Guam: 'Pacific/Guam',
  'Port Moresby': 'Pacific/Port_Moresby',
  Magadan: 'Asia/Magadan',
  Srednekolymsk: 'Asia/Srednekolymsk',
  'Solomon Is.': 'Pacific/Guadalcanal',
  'New Caledonia': 'Pacific/Noumea',
  Fiji: 'Pacific/Fiji',
  Kamchatka: 'Asia/Kamchatka',
  'Marshall Is.': 'Pacific/Majuro',
  Auckland: 'Pacific/Auckland',
  Wellington: 'Pacific/Auckland',
  "Nuku'alofa": 'Pacific/Tongatapu',
  'Tokelau Is.': 'Pacific/Fakaofo',
  'Chatham Is.': 'Pacific/Chatham',
  Samoa: 'Pacific/Apia',
};

/** Returns the standard name of a time zone. Null for an unknown name. */
function platformZone(name: string): string | null {
  // Creating the formatter is the test, because `Intl` throws a RangeError for a time zone it
  // doesn't know. The name that comes back can be spelled differently from the one passed in:
  // "europe/paris" gives "Europe/Paris".
  try {
    return new Intl.DateTimeFormat('en-US', { timeZone: name }).resolvedOptions().timeZone;
  } catch {
    return null;
  }
}

/**
 * Finds a name that `Intl` accepts, or null. For example, " Fiji " fails as it stands, is trimmed
 * to "Fiji" for the table, and gives "Pacific/Fiji".
 */
function lookUpZone(name: string): string | null {
  if (!name.trim()) return null;
  // Standard names pass here and need no entry in the table. The name is returned as given, so
  // "UTC" stays "UTC" and doesn't become the table's "Etc/UTC".
  if (platformZone(name)) return name;
  // Without `hasOwn`, a name such as "constructor" would find a member that each object inherits,
  // and not a time zone.
  const listed = Object.hasOwn(zoneNameTable, name.trim()) ? zoneNameTable[name.trim()] : undefined;
  // A listed name is checked too, because a platform with older time zone data may not know it.
  // Null then lets the caller choose another zone, where a formatter would throw.
  return listed && platformZone(listed) ? listed : null;
}

/** Cache of time zones, keyed by name. Every date on the page needs its time zone, and looking it up is slow. */
const lookedUp = new Map<string, string | null>();

/**
 * Accepts any value, so a setting that is missing or isn't text gives null. The cache key is the
 * exact text, so "Fiji" and " Fiji " are two entries with the same result.
 */
export function resolveTimeZone(name: unknown): string | null {
  if (typeof name !== 'string') return null;
  const known = lookedUp.get(name);
  // Null is also a remembered answer: the name is unknown. Only undefined means that the name
  // hasn't been looked up, so a test for truthiness would repeat the failing lookup for each date.
  if (known !== undefined) return known;
  const zone = lookUpZone(name);
  lookedUp.set(name, zone);
  return zone;
}

const MACHINE_ZONE_LASTS_MS = 60_000;
/**
 * With minus infinity, the first call always reads the zone. `performance.now()` starts near zero,
 * so a start value of 0 would return the empty name during the first minute.
 */
let machineZone = { name: '', readAt: Number.NEGATIVE_INFINITY };

/**
 * Returns the computer's time zone. It is read again every minute, because the user may travel. Reading it for each
 * date would be slow.
 */
export function machineTimeZone(): string {
  // This clock isn't affected when the system time is changed. With `Date.now()`, a clock that is
  // set back would keep the old zone for longer than a minute.
  const now = performance.now();
  // A zone read at 5,000 ms is still returned at 65,000 ms and is read again from 65,001 ms on.
  if (now - machineZone.readAt > MACHINE_ZONE_LASTS_MS) {
    machineZone = { name: Intl.DateTimeFormat().resolvedOptions().timeZone, readAt: now };
  }
  return machineZone.name;
}

/**
 * The setting is read on each call, so a change applies to the next date that is formatted. An
 * unknown or missing name gives the computer's zone, never null.
 */
export const getUserTimeZone = (): string => resolveTimeZone(Conf.Get().UserTimeZone) ?? machineTimeZone();

/**
 * Compares the names as the platform resolves them, so "europe/paris" equals "Europe/Paris". An
 * unknown name stands for itself; otherwise, two different unknown names would both be null and
 * count as equal. Names from the table aren't translated here, so pass resolved ones. Equal texts
 * return early, because `platformZone` creates a new formatter each time.
 */
export const isSameTimeZone = (one: string, other: string): boolean =>
  one === other || (platformZone(one) ?? one) === (platformZone(other) ?? other);
