import { NativeSelect } from '@mantine/core';
import type { DriveRole } from '../../server/apiSchemas/drive';
import { driveText } from '../text/driveText';

const ROLES: DriveRole[] = ['viewer', 'commenter', 'editor', 'manager'];

interface RoleSelectProps {
  /** Seen above it; without one, `ariaLabel` names it. */
  label?: string;
  ariaLabel?: string;
  value: DriveRole;
  disabled: boolean;
  className?: string;
  onChange: (role: DriveRole) => void;
}

export const RoleSelect = ({ label, ariaLabel, value, disabled, className, onChange }: RoleSelectProps) => (
  <NativeSelect
    className={className}
    label={label}
    aria-label={ariaLabel}
    data={ROLES.map((role) => ({ value: role, label: driveText(role) }))}
    disabled={disabled}
    value={value}
    onChange={({ currentTarget }) => onChange(currentTarget.value as DriveRole)}
  />
);
