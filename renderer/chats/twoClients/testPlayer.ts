import type { Person } from '../../../tenant/company/records';
import { type Place, places } from './testPlaces';

type Client = typeof import('./testClient')['client'];

/** A user at a device. */
export interface Player {
  person: Person;
  client: Client;
  place: Place;
  /** Name in the log, for example "Ann at device 1". */
  name: string;
}

/** Runs code in the client of a player, with its own storage. */
export const run = <Result>({ place }: Player, act: () => Result): Result => places.run(place, act);
