/** 32 hex digits. `crypto.randomUUID` is missing where the page came over plain http, so it isn't used. */
export const randomId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')
