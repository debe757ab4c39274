import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { messageCodec } from '../messageCodec';
import { createMessageCodec } from '../page/createMessageCodec';

/** Runs in the page. Encodes a value like a message, so that the host can decode it. */
const encodeThere = `function () {
  const codec = (${createMessageCodec})({ toText: (bytes) => bytes.toBase64(), fromText: Uint8Array.fromBase64 });
  return codec.encode(this);
}`;

/**
 * Runs code in the page, like one of the page's own scripts, and returns its result. If the result is a promise, waits
 * for it.
 */
export async function evaluate(page: DevToolsSession, code: string, userGesture: boolean): Promise<unknown> {
  const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
    expression: code,
    awaitPromise: true,
    userGesture,
    silent: true,
    // The page's security policy must apply to this code too, so the code can't use `eval` if the policy forbids it.
    allowUnsafeEvalBlockedByCSP: false,
  });
  if (exceptionDetails) {
    const { exception, text } = exceptionDetails;
    throw new Error(exception?.description ?? String(exception?.value ?? text));
  }
  const { objectId } = result;
  if (!objectId) return result.unserializableValue ? Number(result.unserializableValue) : result.value;
  const encoded = await page.send('Runtime.callFunctionOn', {
    functionDeclaration: encodeThere,
    objectId,
    returnByValue: true,
    silent: true,
  });
  page.tell('Runtime.releaseObject', { objectId });
  if (encoded.exceptionDetails) throw new Error('An object could not be cloned.');
  return messageCodec.decode(encoded.result.value as string);
}
