/*
 * Declares the responses on the way from finding a tenant to a session: tenants by email address
 * or name, the login configuration, the sign-in, the token refresh and the profile. Lists of
 * tenants and sign-on providers drop single invalid records, and a missing list becomes an empty
 * one. The payload types are inferred from the schemas, so a changed schema changes them too.
 */
import { z } from 'zod';
import {
  anything,
  listOf,
  mainListOf,
  nullishNumber,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textList,
  userPayloadSchema,
} from './schemaParts';

/**
 * Only `access_token` is required. `business` passes unchecked, so its shape must be tested before
 * use.
 */
export const loginResponseSchema = z.looseObject({
  access_token: text,
  refresh_token: optionalText,
  user: userPayloadSchema.optional(),
  business: anything,
});

/**
 * `refresh_token` may be missing, so a caller can't count on getting a new one.
 */
export const refreshResponseSchema = z.looseObject({
  access_token: text,
  refresh_token: optionalText,
});

/**
 * Stricter than `userPayloadSchema`: both `user` and its `id` must be present.
 */
export const profileResponseSchema = z.looseObject({
  user: z.looseObject({
    id: numberOrText,
    email: nullishText,
    name: nullishText,
    full_name: nullishText,
    avatar_url: nullishText,
    image_url: nullishText,
    photo: nullishText,
    user_mention: nullishText,
    user_type: nullishText,
    presence_option_id: nullishNumber,
  }),
  business: anything,
  security_info: anything,
  preferences: anything,
  permissions: anything,
  feature_flags: anything,
});

/** A tenant found by email address. `hosts` are all of its host names. */
export const businessMatchSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  subdomain: text,
  logo_url: nullishText,
  api_base_url: nullishText,
  primary_host: nullishText,
  hosts: textList.nullish(),
  deployment: nullishText,
});
export type BusinessMatchPayload = z.infer<typeof businessMatchSchema>;

/**
 * The default replaces only a missing list. Null goes on to `mainListOf`, which refuses it.
 */
export const businessesByEmailSchema = z.looseObject({
  businesses: mainListOf(businessMatchSchema).default([]),
  total_count: optionalNumber,
});

/** A tenant found by its name. */
export const businessLookupItemSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  subdomain: text,
  logo_url: nullishText,
  timezone: nullishText,
  industry: nullishText,
});
export type BusinessLookupItemPayload = z.infer<typeof businessLookupItemSchema>;

export const businessesLookupSchema = z.looseObject({
  businesses: mainListOf(businessLookupItemSchema).default([]),
  total_count: optionalNumber,
  search_term: optionalText,
});

/**
 * A provider without `id` or `provider_type` is dropped by `listOf`, and the rest of the login
 * configuration stays usable.
 */
export const ssoProviderSchema = z.looseObject({
  id: numberOrText,
  provider_type: text,
  provider_name: nullishText,
  logo_url: nullishText,
  description: nullishText,
  channel_support: nullishText,
  enabled: optionalFlag,
  jit_provisioning_enabled: optionalFlag,
  mobile_supported: optionalFlag,
  web_supported: optionalFlag,
});
export type SsoProviderPayload = z.infer<typeof ssoProviderSchema>;

/**
 * Here `subdomain` may be missing or null, whereas the tenants found by email address or name must
 * have one.
 */
export const loginBusinessSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  subdomain: nullishText,
  logo_url: nullishText,
  timezone: nullishText,
  primary_host: nullishText,
  hosts: textList.nullish(),
  deployment: nullishText,
  branding: z.looseObject({ primary_button_color: nullishText, status_success_color: nullishText }).optional(),
});
export type LoginBusinessPayload = z.infer<typeof loginBusinessSchema>;

/**
 * The default for `sso_providers` works only inside an existing `login_methods`. If that object is
 * missing, it stays missing, so readers must allow for both. In `api_endpoints`, a single number
 * among the values refuses the whole configuration.
 */
export const loginConfigSchema = z.looseObject({
  business: loginBusinessSchema.optional(),
  login_methods: z
    .looseObject({
      email_password: z.looseObject({ enabled: optionalFlag, forgot_password_enabled: optionalFlag }).optional(),
      sso_providers: listOf(ssoProviderSchema).default([]),
      two_factor: anything,
    })
    .optional(),
  api_endpoints: z.record(text, text).optional(),
});
export type LoginConfigPayload = z.infer<typeof loginConfigSchema>;
