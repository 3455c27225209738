name = "小明"
age = 11
hobbies = ["足球", "画画", "编程"]
print(f"你好，{name}！")
print(f"你今年{age}岁，明年{age + 1}岁")
print(f"你喜欢{'、'.join(hobbies)}")
# ----
fruits = {
    "苹果": 5,
    "香蕉": 3,
    "西瓜": 20,
}
total = 0
for fruit, price in fruits.items():
    print(f"{fruit}：{price}元")
    total += price
print("一共", total, "元")
# ----
map = [
    [1, 0, 1],
    [0, 2, 0],
    [1, 1, 1],
]
for row in map:
    for cell in row:
        print("墙" if cell == 1 else "　", end="")
    print()
# ----
class Pet:
    def __init__(self, name, kind="猫"):
        self.name = name
        self.kind = kind
        self.food = []
    def eat(self, *things):
        for thing in things:
            self.food.append(thing)
        return len(self.food)
    def __str__(self):
        return f"{self.kind}{self.name}吃了{self.food}"
cat = Pet("花花")
cat.eat("鱼", "虾")
print(cat)
# ----
import random
answer = random.randint(1, 100)
low, high = 1, 100
times = 0
while True:
    guess = (low + high) // 2
    times += 1
    if guess == answer:
        break
    elif guess < answer:
        low = guess + 1
    else:
        high = guess - 1
print("猜了%d次" % times)
# ----
# 九九乘法表
for i in range(1, 10):
    for j in range(1, i + 1):
        print(f"{j}×{i}={i * j}", end="\t")
    print()
# ----
words = ("don't", 'say "hi"', "it's")
for word in words:
    print(len(word), word.upper())
print('他说："你好"', "It's OK", "a\\b\n")
# ----
try:
    number = int("十")
except ValueError:
    print("这不是数字！")
else:
    print(number)
finally:
    print("再见")
# ----
poem = """
    床前明月光，
疑是地上霜。
"""
print(poem.strip())
print(len(poem.split("\n")))
# ----
board = [["-"] * 3 for _ in range(3)]
board[1][1] = "X"
board[0][2] = 'O'
print("\n".join([" ".join(row) for row in board]))
if board[1][1] == "X" and not (board[0][0] == "X" or board[2][2] == "X"):
    print("继续")
# ----
todo = []
def add(thing, *, when="今天"):
    todo.append((thing, when))
add("写作业")
add("练琴", when="明天")
for index in range(len(todo)):
    if index % 2 == 0:
        continue
    print(todo[index][0], todo[index][1])
print({1, 2, 3} & {2, 3, 4})
