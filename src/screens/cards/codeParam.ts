/** What a face hands to the popup that shows its code; the popup ends `show`. */
export interface CodeParam {
  show: boolean
  name: string
  barcode: string
}
