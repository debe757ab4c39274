export * from '../../foundation/session/sessionLife';
