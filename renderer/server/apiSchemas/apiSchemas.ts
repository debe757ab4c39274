/** Exports the schemas of this folder. Tests use them to check whether the mock server responds like the real one. */
export * from './askAi';
export * from './chatConfig';
export * from './desktop';
export * from './drive';
export * from './memberImport';
export * from './messages';
export * from './recorder';
export * from './rooms';
export * from './roomTools';
export * from './savedItems';
export { paginationMetaSchema, restrictionSchema, userPayloadSchema } from './schemaParts';
export * from './signIn';
