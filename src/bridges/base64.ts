/** Base64 of a text's UTF-8 form. */
export const wxEncode = (text: string) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))

/** The text again; whatever is no Base64, such as a line break, is passed over. */
export function wxDecode(code: string): string {
  const bytes = atob(code.replace(/[^A-Za-z0-9+/=]/g, ''))
  return new TextDecoder().decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)))
}
