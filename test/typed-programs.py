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
scores = [88, 92, 79, 100, 65]
print(max(scores), min(scores), round(sum(scores) / len(scores), 1))
best = [str(score) for score in sorted(scores, reverse=True) if score >= 80]
print("优秀：" + "，".join(best))
# ----
def is_prime(n):
    """判断是不是质数"""
    if n < 2:
        return False
    for i in range(2, int(n ** 0.5) + 1):
        if n % i == 0:
            return False
    return True

print([n for n in range(50) if is_prime(n)])
# ----
text = "人之初，性本善。"
count = {}
for letter in text:
    count[letter] = count.get(letter, 0) + 1
print(count["，"], len(text))
print(text[::-1], text[0:3], text.replace("。", "！"))
# ----
def fib(n):
    return n if n < 2 else fib(n - 1) + fib(n - 2)
print(list(map(fib, range(10))))
print(str(fib(10)).rjust(5, "0"))
# ----
students = [
    {"name": "小红", "score": 95},
    {"name": "小刚", "score": 82},
]
students.append({"name": "小丽", "score": 99})
students.sort(key=lambda one: one["score"], reverse=True)
for number, one in enumerate(students, 1):
    print(number, one["name"], one['score'])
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
import math
def area(r): return math.pi * r ** 2
print("面积：{:.2f}".format(area(3)))
print(math.sqrt(abs(min(-16, max(3, 4)))))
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
class Animal:
    count = 0
    def speak(self):
        pass
class Dog(Animal):
    def speak(self):
        Animal.count += 1
        print("汪" * 3)
class Duck(Animal):
    def speak(self):
        super().speak()
        print("嘎嘎")
for animal in [Dog(), Duck()]:
    animal.speak()
# ----
import time  # 倒计时
seconds = 3
while seconds > 0:
    print(seconds, end="…")
    seconds -= 1
    time.sleep(0.01)
print("发射！")
# ----
password = "abc123"
has_digit = any(letter.isdigit() for letter in password)
has_letter = any([letter.isalpha() for letter in password])
if len(password) >= 6 and has_digit and has_letter:
    print("密码很安全 👍")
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
