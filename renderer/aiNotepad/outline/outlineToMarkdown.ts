/*
 * Converts an outline to Markdown: top-level blocks become headings, bullets or paragraphs, and
 * their children are indented by two spaces. Blocks without text are left out.
 */
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';

function linesOf({ kind, text }: OutlineBlock, depth: number): string[] {
  const said = text.trim();
  const indent = '  '.repeat(depth);
  if (!said) return [];
  if (kind === 'bullet') return [`${indent}- ${said}`];
  if (depth) return [`${indent}${said}`];
  // Surplus blank lines don't matter here, because the caller reduces them.
  return kind === 'heading' ? ['', `### ${said}`] : ['', said, ''];
}

export function outlineToMarkdown(outline: NotepadOutline | null | undefined): string {
  return (outline?.blocks ?? [])
    .flatMap((block) => [...linesOf(block, 0), ...(block.children ?? []).flatMap((child) => linesOf(child, 1))])
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
