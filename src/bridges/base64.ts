export function wxEncode(text: string) {
  const bytes = new TextEncoder().encode(text)
  return btoa(String.fromCharCode(...bytes))
}

/** Decodes the result of `wxEncode`. Ignores characters that are not Base64, such as line breaks. */
export function wxDecode(encoded: string): string {
  const base64 = encoded.replace(/[^A-Za-z0-9+/=]/g, '')
  const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
  return new TextDecoder().decode(bytes)
}
