import { NativeSelect } from '@mantine/core';
import { type DriveRole, driveRoleSchema } from '../../server/apiSchemas/drive';
import { driveGrantText } from '../text/driveText';

const ROLES: string[] = driveRoleSchema.options;

interface RoleSelectProps {
  /** Visible label. Without it, `ariaLabel` is required. */
  label?: string;
  ariaLabel?: string;
  /** The current role. It is listed even if this client doesn't know it. */
  value: string;
  disabled: boolean;
  className?: string;
  onChange: (role: DriveRole) => void;
}

export const RoleSelect = ({ label, ariaLabel, value, disabled, className, onChange }: RoleSelectProps) => (
  <NativeSelect
    className={className}
    label={label}
    aria-label={ariaLabel}
    data={[...new Set([...ROLES, value])].map((role) => ({ value: role, label: driveGrantText(role) }))}
    disabled={disabled}
    value={value}
    onChange={({ currentTarget }) => onChange(currentTarget.value as DriveRole)}
  />
);
