/*
 * Supplies the sound test with a spoken question and two answers to choose from, drawn at random
 * from a fixed list.
 */
import animal from './voices/question-animal.mp3'
import letters from './voices/question-letters.mp3'
import snow from './voices/question-snow.mp3'
import stars from './voices/question-stars.mp3'
import sum from './voices/question-sum.mp3'

export interface Question {
  clip: string
  options: [string, string]
  /** Place of the right option, from 1 on. */
  right: 1 | 2
}

/** Only who hears a question can answer it. */
const questions: Question[] = [
  { clip: animal, options: ['老虎', '小狗'], right: 1 },
  { clip: sum, options: ['100', '10'], right: 2 },
  { clip: snow, options: ['夏天', '冬天'], right: 2 },
  { clip: stars, options: ['夜晚', '中午'], right: 1 },
  { clip: letters, options: ['ABC', 'XYZ'], right: 1 },
]

/**
 * Math.random stays below 1, so the place is 0 to 4; 0.5 gives 2, the snow question. Draws are
 * independent, so a question can come twice running.
 */
export function drawQuestion(): Question {
  return questions[Math.floor(questions.length * Math.random())]!
}
