import { z } from 'zod';
import {
  anything,
  flag,
  listOf,
  nullishRecord,
  nullishText,
  number,
  numberOrText,
  optionalFlag,
  optionalNumberOrText,
  optionalText,
  text,
  textList,
} from './schemaParts';

/** The apps that this client can show in the app rail. The server may send other apps, which are ignored. */
export const RAIL_APP_KEYS = [
  'chat',
  'ask_ai',
  'ai_notepad',
  'recorder',
  'drive',
  'people',
  'home',
  'calendar',
] as const;
export type RailAppKey = (typeof RAIL_APP_KEYS)[number];

export const railAppSchema = z.looseObject({
  key: text,
  slug: nullishText,
  enabled: flag,
  accessible: flag,
  denial_reason: nullishText,
});

export const desktopBootstrapSchema = z.looseObject({
  bootstrap_version: number,
  generated_at: optionalText,
  user: z.looseObject({
    id: number,
    name: nullishText,
    first_name: nullishText,
    email: nullishText,
    avatar_url: nullishText,
    time_zone: nullishText,
    time_zone_iana: nullishText,
    admin: optionalFlag,
  }),
  business: z.looseObject({
    id: number,
    name: nullishText,
    subdomain: nullishText,
    logo_url: nullishText,
    apps_marketplace_path: nullishText,
  }),
  rail: z.looseObject({
    landing: text.nullable(),
    apps: listOf(railAppSchema),
  }),
  apps: z.looseObject({
    chat: anything,
    ask_ai: anything,
    recorder: anything,
    ai_notepad: z.looseObject({ config: anything, preferences: anything }).nullish(),
    drive: anything,
  }),
  branding: anything,
  realtime: z.looseObject({ pusher: nullishRecord }).nullish(),
});
export type DesktopBootstrapPayload = z.infer<typeof desktopBootstrapSchema>;

/** Colours, fonts and sizes, as CSS values. */
export const themeTokensSchema = z.looseObject({
  brand_primary: optionalText,
  brand_secondary: optionalText,
  brand_success: optionalText,
  brand_danger: optionalText,
  brand_warning: optionalText,
  brand_info: optionalText,
  sidebar_bg: optionalText,
  sidebar_text: optionalText,
  sidebar_hover_bg: optionalText,
  sidebar_hover_text: optionalText,
  sidebar_active_bg: optionalText,
  sidebar_active_text: optionalText,
  sidebar_rail_bg: optionalText,
  sidebar_rail_text: optionalText,
  sidebar_rail_active_bg: optionalText,
  sidebar_rail_active_text: optionalText,
  navbar_bg: optionalText,
  navbar_text: optionalText,
  font_heading: optionalText,
  font_body: optionalText,
  font_size_base: optionalText,
  text_primary: optionalText,
  text_muted: optionalText,
  heading_color: optionalText,
  page_bg: optionalText,
  card_bg: optionalText,
  modal_bg: optionalText,
  border_color: optionalText,
  border_radius: optionalText,
  shadow_color: optionalText,
});

export const themeSchema = z.looseObject({
  tokens: themeTokensSchema.optional(),
  branding: z
    .looseObject({ logo_url: nullishText, favicon_url: nullishText, sidebar_logo_bg_color: nullishText })
    .optional(),
  custom_css: nullishText,
});

export const brandingThemeSchema = z.looseObject({
  theme: themeSchema,
  business_id: optionalNumberOrText,
  updated_at: optionalText,
});

export const tasksConfigSchema = z.looseObject({
  tasks: z.looseObject({
    enabled: flag,
    can_create: flag,
    priority_enabled: flag,
    priorities: textList,
    categories: textList,
  }),
});

export const taskCreateResponseSchema = z.looseObject({
  task: z.looseObject({
    id: numberOrText,
    title: text,
    url_in_app: text,
    priority: optionalText,
    status: optionalText,
    category: nullishText,
    due_at: nullishText,
    due_on: nullishText,
  }),
  warnings: textList.optional(),
  truncated_fields: textList.optional(),
});
export type TaskCreatePayload = z.infer<typeof taskCreateResponseSchema>;
