/** Encodes a text as UTF-8 and Base64. */
export const wxEncode = (text: string) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))

/** Decodes a text. Characters that are not Base64, such as line breaks, are ignored. */
export function wxDecode(code: string): string {
  const bytes = atob(code.replace(/[^A-Za-z0-9+/=]/g, ''))
  return new TextDecoder().decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)))
}
