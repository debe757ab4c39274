import { vi } from 'vitest';
import { AppNav } from '../../foundation/session/AppNav';

const BASE = 'https://acme.example.com/api/v1/chat';

interface SentRequest {
  /** Method, path and query. The path is relative to the chat API. */
  line: string;
  token: string | undefined;
  body: unknown;
}

function bodyOf(body: unknown): unknown {
  if (body instanceof FormData) {
    return Object.fromEntries([...body].map(([name, value]) => [name, value instanceof File ? value.name : value]));
  }
  return typeof body === 'string' ? JSON.parse(body) : undefined;
}

/**
 * Replaces the server in a test. Sends the given responses in order and then repeats the last one. Returns the requests
 * that were sent.
 */
export function fakeServer(...responses: { status?: number; body?: unknown }[]): SentRequest[] {
  const sent: SentRequest[] = [];
  AppNav.Set('domain', 'acme.example.com');
  vi.stubGlobal('fetch', async (address: string, { method, headers, body }: RequestInit) => {
    const path = address.replace(/[?&]tsp=\d+/, '').replace(BASE, '');
    const token = (headers as Record<string, string>).Authorization;
    const response = responses[Math.min(sent.length, responses.length - 1)];
    sent.push({ line: `${method} ${path}`, token, body: bodyOf(body) });
    return new Response(JSON.stringify(response?.body ?? null), { status: response?.status ?? 200 });
  });
  return sent;
}
