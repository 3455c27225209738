/** Notes a failure down in the console, and gives nothing: the class goes on with what there is. */
export async function noted<Result>(text: string, step: Promise<Result>): Promise<Result | undefined> {
  try {
    return await step
  } catch (failure) {
    console.warn(text, failure)
  }
}
