import dayjs, { type Dayjs } from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';

dayjs.extend(utc);
dayjs.extend(timezone);
dayjs.extend(relativeTime);

/** A moment as the page shows it. Formats are the defaults as yet, and the zone is the machine's. */
export class DateTime {
  readonly timeStamp: number;
  readonly timeZone: string;
  readonly dateFormat: string;
  readonly timeFormat: string;

  constructor(stamp: number | string = Date.now(), zone?: string, _dateFormat?: string, _timeFormat?: string) {
    this.timeStamp = this.autoCorrectTimeStamp(stamp);
    this.timeZone = zone ?? dayjs.tz.guess();
    this.dateFormat = 'MM/DD/YYYY';
    this.timeFormat = 'h:mm A';
  }

  /** Ten digits count seconds. */
  autoCorrectTimeStamp(stamp: number | string): number {
    const whole = Number.parseInt(String(stamp), 10);
    return String(whole).length === 10 ? whole * 1000 : whole;
  }

  valueOf = (): number => this.timeStamp;
  getZonedDate = (): Dayjs => dayjs(this.timeStamp).tz(this.timeZone);
  getZonedNow = (): Dayjs => dayjs().tz(this.timeZone);
  isToday = (): boolean => this.getZonedDate().isSame(this.getZonedNow(), 'day');
  isYesterday = (): boolean => this.getZonedDate().isSame(this.getZonedNow().subtract(1, 'day'), 'day');
  isSameDay = (other = new DateTime()): boolean =>
    this.getZonedDate().isSame(dayjs(other.timeStamp).tz(this.timeZone), 'day');
  toLogString = (): string => `${this.getZonedDate().format('YYYY-MM-DD HH:mm:ss Z')} ${this.timeZone}`;
  showDate = (): string => this.getZonedDate().format(this.dateFormat);
  showTime = (): string => this.getZonedDate().format(this.timeFormat);
  showDateAndTime = (): string => `${this.showDate()} ${this.showTime()}`;
  showTimeOrBothBasedOnToday = (): string => (this.isToday() ? this.showTime() : this.showDateAndTime());
  getHours = (): number => this.getZonedDate().hour();
  getAgo = (isBare = false): string => this.getZonedDate().fromNow(isBare);
  diffHours = (): number => Math.trunc((Date.now() - this.timeStamp) / 3_600_000);
}
