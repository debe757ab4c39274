/*
 * Keeps one bootstrap record in local storage between runs of the app. The slice reads it for its
 * initial state, and a successful response overwrites it. Errors of local storage are caught in
 * each function, so the app also starts without storage, and a record that can't be used counts as
 * absent.
 */
import { z } from 'zod';
import { RAIL_APP_KEYS } from '../server/apiSchemas/desktop';
import type { RememberedBootstrap } from './bootstrapRecords';

const STORED = 'desktopBootstrap.remembered';
/**
 * A record with another number fails the schema and is ignored. A change to the stored shape
 * therefore needs a new number.
 */
const VERSION = 1;

const text = z.string().nullable();
const key = z.enum(RAIL_APP_KEYS);

const rememberedSchema = z.object({
  v: z.literal(VERSION),
  domain: z.string().min(1),
  userId: z.string().min(1),
  rememberedAt: z.number(),
  rail: z.object({
    landing: key.nullable(),
    apps: z.array(z.object({ key, slug: text, enabled: z.boolean(), accessible: z.boolean(), denialReason: text })),
  }),
  user: z.object({
    id: z.number(),
    name: text,
    firstName: text,
    email: text,
    avatarUrl: text,
    admin: z.boolean(),
    timeZone: text.optional(),
  }),
  business: z.object({
    id: z.number(),
    name: text,
    subdomain: text,
    logoUrl: text,
    appsMarketplacePath: z.string(),
  }),
  branding: z.unknown().optional(),
});

export function readStoredDomain(): string | null {
  try {
    return localStorage.getItem('domain');
  } catch {
    return null;
  }
}

export function readRememberedBootstrap(domain: string | null): RememberedBootstrap | null {
  try {
    const record: unknown = JSON.parse(localStorage.getItem(STORED) ?? 'null');
    if (!domain || !record) return null;
    const { data } = rememberedSchema.safeParse(record);
    // This also covers a record that fails the schema: `data` is then undefined, which differs
    // from any domain. Case doesn't matter, so "Acme.example" fits "acme.example".
    if (data?.domain.toLowerCase() !== domain.toLowerCase()) return null;
    const { v: _version, ...remembered } = data;
    // JSON leaves out undefined values, so a record may come back without `branding`.
    return { ...remembered, branding: remembered.branding ?? null };
  } catch {
    return null;
  }
}

export function rememberBootstrap(record: RememberedBootstrap): void {
  try {
    localStorage.setItem(STORED, JSON.stringify({ v: VERSION, ...record }));
  } catch {
    // If the bootstrap response can't be stored, the next start first shows an older list of apps, or placeholders.
  }
}

export function forgetRememberedBootstrap(): void {
  try {
    localStorage.removeItem(STORED);
  } catch {
    // If local storage isn't available, there is nothing to delete.
  }
}
