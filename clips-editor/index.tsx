/*
 * Starts the editor page by handing its root component to `drawSidePage`.
 */
import '@mantine/core/styles.layer.css';
import { drawSidePage } from '../renderer/foundation/sideWindows/drawSidePage';
import { ClipsEditor } from './ClipsEditor';

void drawSidePage('editor', <ClipsEditor />);
