export interface SpeechInputProps {
  /** 1 with the recognised text, 2 with none when nothing could be recognised. */
  onSpeechTexted(status: 1 | 2, text: string | null): void
}

/** The place where the student speaks to a program that listens. */
export function SpeechInput(_props: SpeechInputProps) {
  return null
}
