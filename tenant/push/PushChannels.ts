/*
 * Tracks which connections have joined which channels of one application, and delivers events to
 * them. Membership is stored in the `channels` map of each connection, and member lists are worked
 * out from those maps whenever they are needed. A connection must be passed to `open` before it
 * joins, or published events won't reach it. `close` leaves its channels one by one, so that the
 * remaining members hear about it.
 */
import { createHmac, timingSafeEqual } from 'node:crypto';
import type { PushConnection, PushMember } from './PushConnection';

const PRESENCE_LIMIT = 100;

export class SubscriptionError extends Error {
  constructor(
    readonly type: 'AuthError' | 'LimitReached',
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

export class PushChannels {
  private readonly connections = new Set<PushConnection>();
  /** Channels that a real client has joined. Simulated colleagues don't count. */
  private readonly visited = new Set<string>();

  constructor(
    readonly key: string,
    private readonly secret: string,
  ) {}

  /**
   * Signs `socketId:channel`, or `socketId:channel:channelData` when data is given, so a signature
   * fits one connection, one channel and one user description.
   */
  sign(socketId: string, channel: string, channelData?: string): string {
    const text = [socketId, channel, ...(channelData === undefined ? [] : [channelData])].join(':');
    return `${this.key}:${createHmac('sha256', this.secret).update(text).digest('hex')}`;
  }

  isSigned(auth: string, socketId: string, channel: string, channelData?: string): boolean {
    const expected = Buffer.from(this.sign(socketId, channel, channelData));
    const given = Buffer.from(auth);
    // `timingSafeEqual` throws when the lengths differ, so they are compared first.
    return given.length === expected.length && timingSafeEqual(given, expected);
  }

  open(connection: PushConnection): void {
    this.connections.add(connection);
  }

  close(connection: PushConnection): void {
    // Iterates over a copy of the names, because `leave` deletes from the same map.
    for (const channel of [...connection.channels.keys()]) this.leave(connection, channel);
    this.connections.delete(connection);
  }

  join(connection: PushConnection, channel: string, member: PushMember | null = null): void {
    const members = this.membersOf(channel);
    // A user with two connections counts as one member. The second connection passes even at the
    // limit of 100 and isn't announced.
    const isNew = member !== null && !members.has(member.user_id);
    if (isNew && members.size >= PRESENCE_LIMIT) {
      throw new SubscriptionError('LimitReached', 4004, `Presence channels hold at most ${PRESENCE_LIMIT} members.`);
    }
    // Must come before the reply, so that the member list sent to the client includes the client's
    // own user.
    connection.channels.set(channel, member);
    if (!connection.isActed) this.visited.add(channel);
    connection.send({
      event: 'pusher_internal:subscription_succeeded',
      channel,
      data: member ? this.presenceOf(channel) : {},
    });
    if (isNew) this.publish(channel, 'pusher_internal:member_added', member, connection);
  }

  leave(connection: PushConnection, channel: string): void {
    const member = connection.channels.get(channel);
    connection.channels.delete(channel);
    // The channel is already deleted from this connection, so a match means that the user is still
    // there through another one.
    if (member && !this.membersOf(channel).has(member.user_id)) {
      this.publish(channel, 'pusher_internal:member_removed', { user_id: member.user_id });
    }
  }

  isJoined(channel: string): boolean {
    return [...this.connections].some((connection) => connection.channels.has(channel));
  }

  /** True when a real client has ever joined this channel, even if it is offline now. */
  hasClient(channel: string): boolean {
    return this.visited.has(channel);
  }

  publish(channel: string, event: string, data: unknown, except?: PushConnection, userId?: string): void {
    for (const connection of this.connections) {
      if (connection === except || !connection.channels.has(channel)) continue;
      connection.send({ event, channel, data, ...(userId === undefined ? {} : { user_id: userId }) });
    }
  }

  /** Sends an event from one member of a channel to the others. */
  tell(connection: PushConnection, channel: string, event: string, data: unknown): void {
    // Outside presence channels the stored member is null, so the event goes out without a
    // `user_id`.
    this.publish(channel, event, data, connection, connection.channels.get(channel)?.user_id);
  }

  private membersOf(channel: string): Map<string, PushMember['user_info']> {
    const members = new Map<string, PushMember['user_info']>();
    for (const connection of this.connections) {
      const member = connection.channels.get(channel);
      if (member) members.set(member.user_id, member.user_info);
    }
    return members;
  }

  private presenceOf(channel: string): unknown {
    const members = this.membersOf(channel);
    return { presence: { count: members.size, ids: [...members.keys()], hash: Object.fromEntries(members) } };
  }
}
