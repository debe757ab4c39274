export function AddMembersModal() {
  return null;
}
