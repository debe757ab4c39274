import type { IncomingMessage } from 'node:http';
import { z } from 'zod';
import { refuse } from './refuse';

/** The `body` rule for endpoints that need the body as bytes, without parsing. */
export const rawBytes = z.instanceof(Buffer);

/**
 * The `body` rule for endpoints that read the body themselves, for example to write a large upload to the disk while it
 * arrives.
 */
export const streamedBody = z.undefined();

export async function readBytes(request: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

/**
 * Returns the body: JSON as its value, a form as an object with its fields and files, and anything else as bytes.
 * Returns {} without a body.
 */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const bytes = await readBytes(request);
  if (!bytes.length) return {};
  const type = request.headers['content-type'] ?? '';
  if (type.startsWith('application/json')) {
    try {
      return JSON.parse(bytes.toString('utf8'));
    } catch {
      return refuse(400, 'invalid_json', 'The body is not JSON.');
    }
  }
  if (type.startsWith('multipart/form-data') || type.startsWith('application/x-www-form-urlencoded')) {
    try {
      const form = await new Response(bytes, { headers: { 'content-type': type } }).formData();
      return Object.fromEntries(form.entries());
    } catch {
      return refuse(400, 'invalid_form', 'The body is not form data.');
    }
  }
  return bytes;
}
