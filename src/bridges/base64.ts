/** Encodes a text as UTF-8 and Base64. */
export function wxEncode(text: string) {
  const bytes = new TextEncoder().encode(text)
  return btoa(String.fromCharCode(...bytes))
}

/** Decodes a text that `wxEncode` has encoded. Characters that are not Base64, such as line breaks, are ignored. */
export function wxDecode(encoded: string): string {
  const base64 = encoded.replace(/[^A-Za-z0-9+/=]/g, '')
  const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
  return new TextDecoder().decode(bytes)
}
