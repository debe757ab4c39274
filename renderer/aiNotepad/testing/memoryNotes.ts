/*
 * Answers the notepad's HTTP requests from a map in memory. `handle` takes the id and the part out
 * of the path, checks that the user may see the note, then reads or changes it and returns a real
 * `Response`. Changes to an outline or to the notes of a note call `onChange` before the response
 * is returned, so a test can pass them on to other windows. The order of the checks in `handle`
 * matters, because later branches rely on earlier ones having returned.
 */
import { keepHandwritten } from '../../../tenant/notepad/typedLines';
import { blocksById, type SentOutlineBlock } from '../outline/outlineTools';
import type { OutlineBlock } from '../records/artifactRecords';

/** This file is a mock server that only stores notes. Tests use it to check that no text is lost. */

export const machines = ['desk', 'laptop', 'phone'] as const;
const blockOf = (id: string): OutlineBlock => ({ id, kind: 'paragraph', text: id, source: 'ai', anchors: [] });

interface ServerNote {
  id: number;
  /** The user to whom the note belongs. Null for a note that everybody shares. */
  owner: string | null;
  title: string;
  notes_html: string;
  /** The outline that the AI has written. */
  outline: OutlineBlock[];
  updated_at: string;
  deleted_at: string | null;
}

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status });
const refuse = (status: number, code: string) => json({ error: { code, message: code } }, status);

export class MemoryNotes {
  readonly notes = new Map<number, ServerNote>();
  private readonly made = new Map<string, { id: number; sent: string }>();
  private lastTime = 0;
  onChange: (id: number) => void = () => {};

  add(owner: string | null, title: string, html = ''): ServerNote {
    // Ids count up from 1. They stay unique because a deletion only sets `deleted_at` and leaves
    // the note in the map.
    const id = this.notes.size + 1;
    const outline = machines.map(blockOf);
    const note = { id, owner, title, notes_html: html, outline, updated_at: this.now(), deleted_at: null };
    this.notes.set(id, note);
    return note;
  }

  /** Returns a different time for each change, even for two changes in the same millisecond. */
  private now(): string {
    // If the clock shows 1000 for two changes, they get 1000 and 1001.
    this.lastTime = Math.max(Date.now(), this.lastTime + 1);
    return new Date(this.lastTime).toISOString();
  }

  private readonly row = ({ notes_html: _, owner: _owner, outline: _outline, ...note }: ServerNote) => ({
    ...note,
    status: 'completed',
    source: 'quick_note',
    has_ai_lifecycle: false,
    notebook_id: null,
    occurred_at: null,
    created_at: note.updated_at,
    action_items_open_count: 0,
    action_items_total_count: 0,
  });

  /** `who` is the user who sends the request. */
  handle(who: string, method: string, path: string, key: string | null, body: Record<string, unknown>): Response {
    // For ".../meetings/3/notes", `idText` is "3" and `part` is "notes". For ".../meetings" both
    // are undefined.
    const [, idText, part] = /\/meetings(?:\/(\d+))?(?:\/(\w+))?$/.exec(path) ?? [];
    if (!/\/ai_notepad\/meetings/.test(path)) return refuse(404, 'not_found');
    if (!idText && method === 'GET') {
      const own = [...this.notes.values()].filter((note) => (note.owner ?? who) === who && !note.deleted_at);
      return json({ meetings: own.map(this.row), meta: { has_more: false, next_cursor: null } });
    }
    if (!idText) {
      const earlier = this.made.get(`${who} ${key}`);
      const sent = JSON.stringify(body);
      // A repeated request with the same key and body gets the note that the first one made. The
      // same key with another body is refused.
      if (earlier && earlier.sent !== sent) return refuse(409, 'idempotency_conflict');
      const text = String(body.text ?? '');
      const note =
        this.notes.get(earlier?.id ?? 0) ?? this.add(who, String(body.title ?? ''), text && `<p>${text}</p>`);
      this.made.set(`${who} ${key}`, { id: note.id, sent });
      return json({ meeting: this.row(note) });
    }
    const note = this.notes.get(Number(idText));
    // A note without an owner passes for each user. The note of somebody else looks the same as
    // one that does not exist.
    if (!note || (note.owner ?? who) !== who) return refuse(404, 'meeting_not_found');
    // This is a function so that the answer to an outline change contains the new blocks, not
    // those from before.
    const outline = () => ({ version: 1, blocks: note.outline });
    const lists = { decisions: [], risks: [], themes: [] };
    if (part === 'artifacts')
      return json({ status: 'ready', summary: null, error_message: null, ...lists, outline: outline() });
    if (method === 'GET') return json({ meeting: { ...this.row(note), notes_html: note.notes_html || null } });
    if (method === 'DELETE') {
      note.deleted_at = this.now();
      return json({ id: note.id, deleted: true });
    }
    if (part === 'regenerate') {
      note.outline = keepHandwritten(machines.map(blockOf), note.outline);
      this.onChange(note.id);
      return json({ meeting: this.row(note), target: body.target });
    }
    if (part === 'outline') {
      const known = blocksById(note.outline);
      // If the sender has "desk" as both text and base, and the server holds "desk w3x", the line
      // stays "desk w3x". If the sender's text differs from its base, the sender's text wins.
      // Lines that were not sent disappear, because the sent list replaces the outline.
      const take = ({ base_text: base, children, ...block }: SentOutlineBlock): OutlineBlock => {
        // A line that the sender has not changed keeps the server's text, because another user may have changed it.
        const { text, source } = (block.text === base && known.get(block.id)) || block;
        return { ...block, text, source, anchors: [], ...(children && { children: children.map(take) }) };
      };
      note.outline = (body.blocks as SentOutlineBlock[]).map(take);
      this.onChange(note.id);
      return json({ meeting_id: note.id, outline: outline() });
    }
    if (part !== 'notes') return refuse(404, 'not_found');
    // The notes are replaced as a whole, without merging, so the last sender wins.
    note.notes_html = String(body.notes_html);
    note.updated_at = this.now();
    this.onChange(note.id);
    return json({
      meeting_id: note.id,
      notes: null,
      notes_html: note.notes_html,
      status: 'completed',
      saved_at: note.updated_at,
    });
  }
}
