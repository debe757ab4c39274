/*
 * Rules for request values, many of which arrive as text and are converted here.
 */
import { z } from 'zod';

export const id = z.coerce.number().int().positive();
/**
 * Coercing to a boolean would turn the text 'false' into true.
 */
export const flag = z.enum(['true', 'false']).transform((value) => value === 'true');
export const text = z.string();
export const nonBlank = z.string().trim().min(1);
export const pageNumber = z.coerce.number().int().positive().default(1);

/** For example "3,5,8". */
export const idList = z
  .string()
  .transform((value) => value.split(',').map(Number))
  .pipe(z.array(z.number().int().positive()));

export const pageSize = z.coerce.number().int().min(1).max(100);
export const perPage = (usual: number) => pageSize.default(usual);

export function pageOf<Item>(items: Item[], page: number, size: number): { items: Item[]; hasMore: boolean } {
  // Pages count from 1: with 25 items and size 10, page 2 holds items 11 to 20 and has more.
  return { items: items.slice((page - 1) * size, page * size), hasMore: items.length > page * size };
}
