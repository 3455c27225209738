import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** Whole lessons take the longest: begun last, they would be waited for alone. */
export default class LessonsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLong = ({ moduleId }: TestSpecification) => /(class|lesson)[^/]*\.e2e\.ts$/.test(moduleId)
    return (await super.sort(files)).sort((one, other) => Number(isLong(other)) - Number(isLong(one)))
  }
}
