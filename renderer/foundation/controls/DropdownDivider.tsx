/*
 * Draws a divider in the colour `--line`, for use inside a Mantine `Menu`.
 */
import { Menu } from '@mantine/core';

export const DropdownDivider = () => <Menu.Divider style={{ borderColor: 'var(--line)' }} />;
