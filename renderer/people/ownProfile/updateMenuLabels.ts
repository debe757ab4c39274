/** Text keys of the menu entry for app updates. Keyed by what a click on the entry does. */
export const updateMenuLabels = {
  check: 'check_for_updates',
  restart: 'update_restart_to_update',
  about: 'update_menu_about_app',
} as const;
