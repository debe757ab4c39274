/*
 * Checks the pure functions behind video annotations with plain records, without a player or
 * React. It covers the conversion to scaled shapes, moves within bounds, numbering and list
 * labels. The tests vary one shared base record, and their expectations name only the fields that
 * matter.
 */
import { expect, it } from 'vitest';
import { defaultVideoStyle, newVideoAnnotation } from './newVideoAnnotation';
import {
  annotationLabel,
  annotationShapes,
  offsetAnnotations,
  transformAnnotation,
  type VideoAnnotation,
} from './videoAnnotations';

/**
 * The base box spans 10 to 110 across and 20 to 70 down. The numbers expected below follow from
 * it.
 */
const record = (type: VideoAnnotation['type'], more: Partial<VideoAnnotation> = {}): VideoAnnotation => ({
  id: '1',
  type,
  startTime: 0,
  endTime: 9,
  x: 10,
  y: 20,
  width: 100,
  height: 50,
  color: '#f00',
  strokeWidth: 4,
  fontSize: 14,
  rotation: 0,
  ...more,
});

it('when a video is exported at another size than it was displayed, its annotations keep their place in the video and their line width', () => {
  expect(annotationShapes(record('arrow', { width: -10 }), 2, 2)).toMatchObject([
    { from: { x: 20, y: 40 }, to: { x: 0, y: 140 }, strokeWidth: 4 },
  ]);
  // The scaled box starts at 20, 40 and measures 200 by 100, so its centre is 120, 90. The radius
  // isn't scaled: half of the shorter side, 50, is 25.
  expect(annotationShapes(record('step', { stepNumber: 3 }), 2, 2)).toMatchObject([{ x: 120, y: 90, radius: 25 }]);
  // Without a fill colour, the opacity of 0.2 is ignored and the background is opaque white.
  expect(annotationShapes(record('text', { content: 'Hi', fillOpacity: 0.2 }), 1, 1)).toMatchObject([
    { text: 'Hi', fillColor: '#ffffff', fillOpacity: 1, borderColor: '#f00' },
  ]);
  expect(annotationShapes(record('freehand', { points: [{ x: 1, y: 1 }] }), 1, 1)).toEqual([]);
});

it("an annotation can't be moved out of the video, even if it is a line that was drawn to the left", () => {
  const bounds = { width: 300, height: 200 };
  expect(transformAnnotation(record('rect'), 'move', 500, -500, bounds)).toMatchObject({ x: 200, y: 0 });
  const leftward = record('arrow', { x: 290, width: -100 });
  expect(transformAnnotation(leftward, 'move', 0, 0, bounds)).toMatchObject({ x: 290, width: -100 });
  // The line covers 190 to 290. Moved by -250 it would cover -60 to 40, so it is pushed back by 60
  // and its start ends up at 100.
  expect(transformAnnotation(leftward, 'move', -250, 0, bounds)).toMatchObject({ x: 100, width: -100 });
  const points = [
    { x: 10, y: 20 },
    { x: 110, y: 70 },
  ];
  const stroke = record('freehand', { points });
  expect(transformAnnotation(stroke, 'se', 5, 5).points).toEqual([
    { x: 15, y: 25 },
    { x: 115, y: 75 },
  ]);
  expect(offsetAnnotations([stroke], 10, 20)[0]).toMatchObject({ x: 0, y: 0, points: [{ x: 0, y: 0 }, {}] });
});

it('a new numbered disc gets the next number, and the list shows the first words of a text', () => {
  const records = [record('step', { stepNumber: 1 }), record('step', { stepNumber: 3 })];
  const step = newVideoAnnotation({
    tool: 'step',
    point: { x: 50, y: 50 },
    time: 5,
    duration: 0,
    style: defaultVideoStyle,
    records,
    edgeColour: () => '',
  });
  // The number follows the highest one, 3, not the count of discs. As the duration is unknown, the
  // end is 5 + 3600.
  expect(step).toMatchObject({ stepNumber: 4, x: 34, width: 32, startTime: 5, endTime: 3605 });
  expect(annotationLabel(step)).toBe('Step 4');
  expect(annotationLabel(record('text', { content: ' ' }))).toBe('Text');
  // The text has 26 characters, over the limit of 24, so 23 are kept and the ellipsis is the 24th.
  expect(annotationLabel(record('text', { content: 'What people should look at' }))).toBe('What people should look…');
});
