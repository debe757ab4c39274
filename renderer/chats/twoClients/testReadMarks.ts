import type { Company } from '../../../tenant/company/Company';
import type { Person, Room } from '../../../tenant/company/records';
import type { Player } from './testPlayer';

/** Milliseconds after which an event has reached every device. */
const KNOWN_AFTER_MS = 2000;

/**
 * Follows which rooms the users open, and which ones they mark as unread. Reports a fault when a client marks a room as
 * read although its user has not read it.
 */
export class ReadMarks {
  /**
   * Times at which a user has marked a room as unread (`marked`), or may have opened it (`opened`). Both are keyed by
   * user and room. In `opened`, the key `all` stands for every room.
   */
  private readonly marked = new Map<string, { askedAt: number; respondedAt: number }>();
  private readonly opened = new Map<string, number>();
  /**
   * Rooms that a client has opened, but not yet marked as read on the server. Marking them later is no fault, even if
   * the user has marked them as unread in the meantime.
   */
  private readonly untold = new Set<string>();
  /**
   * The room that each client showed at the last check. It can change without an action of the user, for example when
   * the room is deleted.
   */
  private readonly shownRooms = new Map<Player, number | null | undefined>();

  constructor(
    private readonly company: Company,
    private readonly wrong: string[],
  ) {}

  /** Called when clients may open any room by themselves. */
  recordAllOpened(): void {
    this.opened.set('all', Date.now());
  }

  recordOpened({ name, person }: Player, roomId: number): void {
    this.opened.set(`${person.id} ${roomId}`, Date.now());
    this.untold.add(`${name} ${roomId}`);
  }

  recordShown(player: Player): void {
    const roomId = player.client.openChat()?.teamId;
    if (roomId && roomId !== this.shownRooms.get(player)) this.untold.add(`${player.name} ${roomId}`);
    this.shownRooms.set(player, roomId);
  }

  /** Writing a message marks the room as read for its author, which ends an earlier "mark as unread". */
  recordWritten(author: Person, room: Room): void {
    this.marked.delete(`${author.id} ${room.id}`);
  }

  /**
   * Called after a request of a client. Checks the request if it marks a room as read, and records it if it marks a
   * room as unread.
   */
  follow(player: Player, path: string, askedAt: number): void {
    const [, roomId, what] = /rooms\/(\d+)\/(?:messages\/\d+\/)?(mark_unread|mark_read)/.exec(path) ?? [];
    const place = `${player.person.id} ${roomId}`;
    if (what === 'mark_unread') this.marked.set(place, { askedAt, respondedAt: Date.now() });
    const mark = this.marked.get(place);
    const isOpened = [place, 'all'].some((each) => (this.opened.get(each) ?? 0) >= (mark?.askedAt ?? 0));
    const isKnown = mark && askedAt > mark.respondedAt + KNOWN_AFTER_MS;
    if (what !== 'mark_read') return;
    const wasUntold = this.untold.delete(`${player.name} ${roomId}`);
    if (isKnown && !isOpened && !wasUntold) {
      this.wrong.push(`${player.name} reads room ${roomId}, which was marked unread`);
    }
    this.marked.delete(place);
  }

  /**
   * Reports a fault when a client marks a room as read before it has received all messages of the room. The user would
   * never notice the missing messages.
   */
  checkHeard({ client, name, person }: Player, path: string): void {
    const [, roomId] = /rooms\/(\d+)\/mark_read/.exec(path) ?? [];
    const unheard = this.company.rooms
      .get(Number(roomId))
      ?.messages.find(
        ({ id, createdAt, threadOnly, author }) =>
          id > client.newestHeard(Number(roomId)) &&
          !threadOnly &&
          author !== person &&
          createdAt < Date.now() - KNOWN_AFTER_MS,
      );
    if (unheard) this.wrong.push(`${name} reads "${unheard.text}" in room ${roomId}, which it has not heard of`);
  }
}
