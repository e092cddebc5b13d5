import { type Pixels, type ReadCode, readCodes } from '@/shell/plugins/codeReader'

export interface Decoded {
  text: string
  loc: Pick<ReadCode['position'], 'topLeft' | 'bottomRight'>
}

export interface LadderResult {
  /** Null when a code was seen, but not accepted. */
  text: string | null
  /** Which decoder read it, and from which pass. */
  method: string
  /** Where the built-in detector saw the code, and where our own decoder did. */
  box?: Pick<DOMRectReadOnly, 'width' | 'height'>
  loc?: Decoded['loc']
  detected?: boolean
}

export interface DecodeRequest {
  id: number
  /** RGBA; the worker owns it. */
  buf: ArrayBuffer
  w: number
  h: number
}

export type DecodeReply = { id: number } & (Decoded | { text: null; loc: null } | { error: string })

/** The worker's answer when it could not load the decoder. */
export const NO_DECODER = 'nodecoder'

/** The QR code of a frame, dark on light or light on dark. */
export async function decodeQr(frame: Pixels): Promise<Decoded | null> {
  const [code] = await readCodes(frame, 'QR_CODE')
  return code?.text ? { text: code.text, loc: code.position } : null
}
