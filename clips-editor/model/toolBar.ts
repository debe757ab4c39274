import {
  ArrowRight,
  Circle,
  Crop,
  Eraser,
  Grid3x3,
  Highlighter,
  type LucideIcon,
  MessageSquare,
  Minus,
  MousePointer2,
  MoveHorizontal,
  Pencil,
  Redo2,
  Square,
  Type,
  Undo2,
  ZoomIn,
} from 'lucide-react';

export type EditorTool =
  | 'select'
  | 'line'
  | 'rect'
  | 'circle'
  | 'pen'
  | 'arrow'
  | 'doubleArrow'
  | 'text'
  | 'comment'
  | 'step'
  | 'crop'
  | 'eraser'
  | 'highlight'
  | 'blur'
  | 'magnifier';

/** `label` is the key of a translated text. */
export type ToolBarEntry =
  | { kind: 'tool'; tool: EditorTool; icon: LucideIcon; label: string }
  | { kind: 'action'; id: 'undo' | 'redo'; icon: LucideIcon; label: string }
  /** A tool whose button shows the number 1 instead of an icon. */
  | { kind: 'number'; tool: EditorTool; label: string }
  | { kind: 'divider'; id: string };

const tool = (name: EditorTool, icon: LucideIcon, label: string): ToolBarEntry => ({
  kind: 'tool',
  tool: name,
  icon,
  label: `clips_editor_tool_${label}`,
});
const divider = (id: string): ToolBarEntry => ({ kind: 'divider', id });

const toolBarEntries: readonly ToolBarEntry[] = [
  tool('select', MousePointer2, 'select'),
  { kind: 'action', id: 'undo', icon: Undo2, label: 'clips_editor_undo' },
  { kind: 'action', id: 'redo', icon: Redo2, label: 'clips_editor_redo' },
  divider('d1'),
  tool('line', Minus, 'line'),
  tool('rect', Square, 'rect'),
  tool('circle', Circle, 'circle'),
  tool('pen', Pencil, 'pen'),
  tool('arrow', ArrowRight, 'arrow'),
  tool('doubleArrow', MoveHorizontal, 'double_arrow'),
  divider('d2'),
  tool('text', Type, 'text'),
  tool('comment', MessageSquare, 'comment'),
  { kind: 'number', tool: 'step', label: 'clips_editor_tool_step' },
  divider('d3'),
  tool('crop', Crop, 'crop'),
  tool('eraser', Eraser, 'eraser'),
  tool('highlight', Highlighter, 'highlight'),
  tool('blur', Grid3x3, 'blur'),
  tool('magnifier', ZoomIn, 'magnify'),
];

export const imageTools: ReadonlySet<EditorTool> = new Set(
  toolBarEntries.flatMap((entry) => ('tool' in entry ? [entry.tool] : [])),
);
export const videoTools: ReadonlySet<EditorTool> = new Set([...imageTools].filter((name) => name !== 'crop'));
/** Tools that draw when the user drags, or clicks in the case of `step`. They can also move existing annotations. */
export const dragTools: ReadonlySet<EditorTool> = new Set(
  [...imageTools].filter((name) => !['select', 'pen', 'crop'].includes(name)),
);

/** Returns the toolbar entries for the given tools, without unnecessary dividers. */
export function filterToolBar(tools: ReadonlySet<EditorTool>): ToolBarEntry[] {
  const kept = toolBarEntries.filter((entry) => !('tool' in entry) || tools.has(entry.tool));
  const isDivider = (entry: ToolBarEntry | undefined) => entry?.kind === 'divider';
  // Removes dividers at the ends. If there are no tools between two dividers, removes both, so that the tools around
  // them form one group.
  return kept.filter(
    (entry, at) =>
      !isDivider(entry) || (at > 0 && at < kept.length - 1 && !isDivider(kept[at - 1]) && !isDivider(kept[at + 1])),
  );
}
